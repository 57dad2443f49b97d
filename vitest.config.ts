import { hash } from "node:crypto"
import { globSync } from "node:fs"
import { defineConfig } from "vitest/config"
import { atTestTime } from "./scripts/clock/testTime.ts"

const testingHalves = globSync("**/*.testing.ts", { exclude: (name) => name.includes("node_modules") })

export default defineConfig({
  // The app leaves the ending of its imports to the bundler, which picks the device's half of a module. Tests take
  // the half made for them, where there is one.
  resolve: { extensions: [".testing.ts", ".ts", ".tsx", ".js", ".mjs", ".json"] },
  test: {
    ...atTestTime(),
    // A process for each file took twice the work of a thread.
    pool: "threads",
    // A module is kept with the halves that it was given. One that has a new half is looked at anew.
    fsModuleCachePath: `node_modules/.vitest-cache/${hash("sha1", testingHalves.toSorted().join())}`,
    include: ["{contracts,shared,client-runtime,mobile,sandbox,scripts}/**/*.test.{ts,tsx}"],
    exclude: ["**/node_modules/**", "**/dist/**"],
    // A test that hangs should end; one on a machine that is busy bundling should not.
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } }
  }
})
