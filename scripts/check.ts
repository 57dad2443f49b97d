import { execFileSync } from "node:child_process"
import { imports } from "./imports.ts"
import { sleepingFiles } from "./sleepingFiles.ts"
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

// Any change can rename or remove something that the docs name.
const tests = [...near, "scripts/docs.test.ts"]
await Promise.all([checkSources(), vitest("unit tests", "vitest.config.ts", tests)])
if (changed.includes("package-lock.json"))
  console.log("        Packages have changed, which can break any test; npm test runs all.")
else if (near.length === 0) console.log(`        No unit test is about what has changed since ${since}.`)
if (beyond.length > 0)
  console.log(`        ${beyond.length} more files of tests reach what has changed; npm test runs them.`)
for (const file of sleepingFiles(imports).filter((each) => changed.includes(each)))
  console.log(`        ${file} has changed, but nothing that runs uses it: see the end of docs/ways.md.`)
sayHowItWent()
