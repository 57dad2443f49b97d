import * as fs from "node:fs"
import { dateBy } from "./dateBy.ts"
import { clockShift } from "./testTime.ts"

// Loaded before anything else by the processes that take part in tests: `--import`.

const shift = clockShift()
if (shift !== 0) {
  const { now } = Date
  globalThis.Date = dateBy(Date, () => now() + shift)

  // The disk goes by the real time. A file that was written just now would seem to be years old, and be cleared away.
  Object.defineProperty(fs.Stats.prototype, "mtimeMs", {
    set(written: number) {
      Object.defineProperty(this, "mtimeMs", { value: written + shift, enumerable: true })
    }
  })
}
