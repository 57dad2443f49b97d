import { execFileSync } from "node:child_process"
import { imports } from "./imports.ts"
import { checkSources, sayHowItWent, vitest } from "./steps.ts"
import { testsReached } from "./testsReached.ts"

const linesOf = (...args: ReadonlyArray<string>) =>
  execFileSync("git", args, { encoding: "utf8" }).split("\n").filter(Boolean)

// The word after the command names a commit or a branch. Without one, all counts that is not committed yet.
const [since = "HEAD"] = process.argv.slice(2)
const [base = since] = linesOf("merge-base", since, "HEAD")
const changed = [
  ...linesOf("diff", "--name-only", base),
  ...linesOf("ls-files", "--others", "--exclude-standard")
]
const { beyond, near } = testsReached(changed, imports)

await Promise.all([checkSources(), near.length > 0 && vitest("unit tests", "vitest.config.ts", near)])
if (near.length === 0) console.log(`        No unit test is about what has changed since ${since}.`)
if (beyond.length > 0)
  console.log(`        ${beyond.length} more files of tests reach what has changed; npm test runs them.`)
sayHowItWent()
