import { execFileSync } from "node:child_process"
import { files, imports } from "./imports.ts"
import { checkSources, sayHowItWent, vitest } from "./steps.ts"

const linesOf = (...args: ReadonlyArray<string>) =>
  execFileSync("git", args, { encoding: "utf8" }).split("\n").filter(Boolean)

/** A module's halves are one. */
const moduleOf = (file: string) => file.replace(/\.(?:web|testing)(?=\.tsx?$)/, "")

/** Those that have changed themselves, or import what has. What is further away is left to `npm test`. */
const testsOf = (changed: ReadonlySet<string>): ReadonlyArray<string> =>
  files.filter(
    (file) =>
      /\.test\.tsx?$/.test(file) &&
      (changed.has(file) || imports.get(file)!.some(({ to }) => changed.has(moduleOf(to))))
  )

// The word after the command names a commit or a branch. Without one, all counts that is not committed yet.
const [since = "HEAD"] = process.argv.slice(2)
const [base = since] = linesOf("merge-base", since, "HEAD")
const changed = new Set(
  [...linesOf("diff", "--name-only", base), ...linesOf("ls-files", "--others", "--exclude-standard")].map(
    moduleOf
  )
)
const tests = testsOf(changed)

await Promise.all([checkSources(), tests.length > 0 && vitest("unit tests", "vitest.config.ts", tests)])
if (tests.length === 0) console.log(`        No unit test is about what has changed since ${since}.`)
sayHowItWent()
