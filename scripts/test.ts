import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { stripVTControlCharacters } from "node:util"
import { bundle, compilePhoneBundle, phoneBundle } from "./bundle.ts"
import { provideChromium } from "./chromium.ts"
import { whyNoHermes } from "./hermes.ts"
import { runPackage } from "./runProgram.ts"

const reports = mkdtempSync(path.join(tmpdir(), "veskora-test-"))
process.on("exit", () => rmSync(reports, { recursive: true, force: true }))

const NO_TESTS = { passed: 0, failed: 0 }
const total = { ...NO_TESTS }

const seconds = (since: number) => `${((performance.now() - since) / 1000).toFixed(1)} s`

/** Does one thing and says how long it took; if it fails, also everything it had to say. */
const step = async (name: string, work: () => Promise<unknown>, countTests = () => NO_TESTS) => {
  const since = performance.now()
  const problem = await work().then(
    () => undefined,
    (error: unknown) => (error instanceof Error ? error.message : String(error))
  )
  const succeeded = problem === undefined
  const tests = countTests()
  total.passed += tests.passed
  // Something can be wrong without a failed test, a type for example. It counts as one.
  total.failed += succeeded ? 0 : Math.max(tests.failed, 1)
  console.log(`${succeeded ? "ok    " : "FAILED"}  ${name.padEnd(16)} ${seconds(since)}`)
  if (!succeeded) console.log(`\n${stripVTControlCharacters(problem).trim()}\n`)
  return succeeded
}

const vitest = (name: string, config: string) => {
  const report = path.join(reports, `${name}.json`)
  const args = ["run", "--config", config, "--reporter=minimal", "--reporter=json", `--outputFile=${report}`]
  return step(
    name,
    () => runPackage("vitest/vitest.mjs", args),
    () => {
      if (!existsSync(report)) return NO_TESTS
      const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"))
      return { passed: numPassedTests, failed: numFailedTests }
    }
  )
}

/** Browsers and sandboxes need the machine for themselves: beside other tests, a page takes seconds for every step. */
const journeys = async (others: Promise<unknown>) => {
  const ready = await Promise.all([
    step("browser bundle", () => bundle("web")),
    step("Chromium", provideChromium)
  ])
  await others
  if (ready.every(Boolean)) await vitest("journeys", "journeys/vitest.config.ts")
  else console.log("        The journeys were not made.")
}

/** Its journeys start several programs each, which would slow down the unit tests. */
const phone = async (unitTests: Promise<unknown>) => {
  if (!(await step("Android bundle", phoneBundle))) return
  const journeysMade = unitTests.then(() => vitest("Android journeys", "journeys/phone/vitest.config.ts"))
  await Promise.all([step("Android bytecode", compilePhoneBundle), journeysMade])
}

const startedAt = performance.now()

const noHermes = await whyNoHermes()
if (noHermes !== undefined) {
  console.log(`        No screen is opened in the engine of phones: ${noHermes}.`)
  delete process.env["HERMES"]
}

const unitTests = vitest("unit tests", "vitest.config.ts")
const others = Promise.all([
  unitTests,
  step("types", () => runPackage("typescript/bin/tsc", [])),
  step("lint", () => runPackage("oxlint/bin/oxlint", [])),
  step("imports", () => runPackage("../scripts/checkImports.ts", [])),
  step("format", () => runPackage("oxfmt/bin/oxfmt", ["--check"])),
  phone(unitTests)
])
await journeys(others)

console.log(`\nAll of it took ${seconds(startedAt)}.\n${total.passed} passed, ${total.failed} failed`)
process.exitCode = total.failed > 0 ? 1 : 0
