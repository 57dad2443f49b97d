import { readFileSync } from "node:fs"
import * as path from "node:path"
import * as vm from "node:vm"
import { dateBy } from "../../../scripts/clock/dateBy.ts"
import { quiet, systemModule } from "../system/systemModule.ts"
import { partsOfLibrary } from "./library.ts"

/** The built-ins that the phones' engine has. `Intl` is not in its list: phones get that from their system. */
const KNOWN = new Set([
  ...readFileSync(path.join(import.meta.dirname, "library.txt"), "utf8").split("\n"),
  "Intl",
  "Intl.Collator",
  "Intl.DateTimeFormat",
  "Intl.NumberFormat",
  "Intl.getCanonicalLocales"
])

/** Takes away every built-in that the phones' engine does not have, so that the app can't rely on it. */
const removeUnknown = (engine: vm.Context) => {
  const parts: ReturnType<typeof partsOfLibrary> = vm.runInContext(`(${partsOfLibrary})()`, engine)
  for (const { key, name, of } of parts) if (!KNOWN.has(name)) Reflect.deleteProperty(of, key)
}

const scripts = new Map<string, vm.Script>()

/** A journey starts the app many times. Reading and keeping all of it anew took a fifth of that. */
const scriptOf = (bundle: string): vm.Script => {
  const known = scripts.get(bundle)
  if (known) return known
  const script = new vm.Script(readFileSync(bundle, "utf8"), { filename: bundle })
  scripts.set(bundle, script)
  return script
}

/** Loads the app into an engine of its own, which knows no more than a phone's, with what the system adds to that. */
export const evaluate = (bundle: string, surroundings: object, now: () => number) => {
  // App and system hand each other bytes, so they share these two classes. Both then lose what the phones' engine lacks,
  // but nothing here needs it.
  const engine = vm.createContext({ ArrayBuffer, Uint8Array })
  removeUnknown(engine)
  const ofEngine = {
    Date: dateBy(vm.runInContext("Date", engine), now),
    TextEncoder,
    TextDecoder,
    atob,
    btoa,
    HermesInternal: systemModule({ hasPromise: () => true, getRuntimeProperties: () => ({}) }, quiet),
    global: engine
  }
  Object.defineProperties(engine, {
    ...Object.getOwnPropertyDescriptors(ofEngine),
    ...Object.getOwnPropertyDescriptors(surroundings)
  })
  scriptOf(bundle).runInContext(engine)
}
