import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { compileForPhone, PHONE_COMPILER } from "./bundle.ts"
import { runProgram } from "./runProgram.ts"

/** A program that runs bytecode as phones do: their engine, built for this machine. */
const HERMES = process.env["HERMES"]

/** The version of the bytecode that a program reads or writes. */
const bytecodeOf = async (program: string) =>
  /bytecode version.*/.exec(await runProgram(program, ["-version"]))?.[0]

/** Why `runInHermes` can't run anything on this machine, in one line; nothing if it can. */
export const whyNoHermes = async (): Promise<string | undefined> => {
  if (!HERMES) return "HERMES names no program"
  try {
    const [read, written] = [await bytecodeOf(HERMES), await bytecodeOf(PHONE_COMPILER)]
    return read === written ? undefined : `${HERMES} has ${read}, and the compiler ${written}`
  } catch (error) {
    return `${HERMES} does not start: ${String(error).split("\n", 1)}`
  }
}

/** The time limit for a script, which may take a phone some seconds. */
const PATIENCE_MS = 100_000

/** Runs a script in the phones' own engine, and answers with what it prints. */
export const runInHermes = async (script: string, options?: ReadonlyArray<string>): Promise<string> => {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-hermes-"))
  const [source, bytecode] = [path.join(folder, "script.js"), path.join(folder, "script.hbc")]
  try {
    writeFileSync(source, script)
    await compileForPhone(source, bytecode, options)
    return await runProgram(HERMES ?? "", ["-b", bytecode], { timeout: PATIENCE_MS })
  } finally {
    rmSync(folder, { recursive: true })
  }
}
