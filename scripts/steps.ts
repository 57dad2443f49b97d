import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { stripVTControlCharacters } from "node:util"
import { runPackage } from "./runProgram.ts"

const reports = mkdtempSync(path.join(tmpdir(), "veskora-test-"))
process.on("exit", () => rmSync(reports, { recursive: true, force: true }))

const NO_TESTS = { passed: 0, failed: 0 }
const total = { ...NO_TESTS }

const seconds = (since: number) => `${((performance.now() - since) / 1000).toFixed(1)} s`

/** Does one thing and says how long it took; if it fails, also everything it had to say. */
export const step = async (name: string, work: () => Promise<unknown>, countTests = () => NO_TESTS) => {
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

/** Runs the tests of a configuration: all of them, or those in the files that are named. */
export const vitest = (name: string, config: string, files: ReadonlyArray<string> = []) => {
  const report = path.join(reports, `${name}.json`)
  const args = ["--config", config, "--reporter=minimal", "--reporter=json", `--outputFile=${report}`]
  return step(
    name,
    () => runPackage("vitest/vitest.mjs", ["run", ...files, ...args]),
    () => {
      if (!existsSync(report)) return NO_TESTS
      const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(report, "utf8"))
      return { passed: numPassedTests, failed: numFailedTests }
    }
  )
}

/** The formatter's own advice, to leave out "--check", would be tried on `npm run check`. */
const checkFormat = () =>
  runPackage("oxfmt/bin/oxfmt", ["--check"]).catch((error: Error) => {
    throw new Error(error.message.replace("Run without `--check` to fix.", "To mend them, run: npx oxfmt"))
  })

/** The checks that read the sources without running the app. */
export const checkSources = () =>
  Promise.all([
    step("types", () => runPackage("typescript/bin/tsc", [])),
    step("lint", () => runPackage("oxlint/bin/oxlint", [])),
    step("imports", () => runPackage("../scripts/checkImports.ts", [])),
    step("format", checkFormat)
  ])

/** Prints the last lines, and sets the code with which the command ends. */
export const sayHowItWent = () => {
  console.log(`\nAll of it took ${seconds(0)}.\n${total.passed} passed, ${total.failed} failed`)
  process.exitCode = total.failed > 0 ? 1 : 0
}
