import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import * as vm from "node:vm"
import { compileForPhone } from "../../../scripts/bundle.ts"
import { runProgram } from "../../../scripts/runProgram.ts"
import { partsOfLibrary } from "./library.ts"

// Writes down what a phone's engine knows of the language's library, whenever the app gets a newer one:
//     HERMES=<program> node journeys/phone/engine/writeLibrary.ts

const ASK = `(${partsOfLibrary})().map(({ name }) => name)`

const hermes = process.env["HERMES"]
if (hermes === undefined) throw new Error("HERMES names no program.")

const folder = mkdtempSync(path.join(tmpdir(), "veskora-library-"))
try {
  const [script, bytecode] = [path.join(folder, "ask.js"), path.join(folder, "ask.hbc")]
  writeFileSync(script, `print(${ASK}.join("\\n"))`)
  await compileForPhone(script, bytecode)
  const known = (await runProgram(hermes, ["-b", bytecode])).trim().split("\n")
  // What only this engine has is its shell's own.
  const ofLanguage = new Set<string>(vm.runInNewContext(ASK))
  const names = [...new Set(known)].filter((name) => ofLanguage.has(name)).toSorted()
  writeFileSync(path.join(import.meta.dirname, "library.txt"), `${names.join("\n")}\n`)
} finally {
  rmSync(folder, { recursive: true })
}
