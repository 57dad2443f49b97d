import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { env } from "node:process"
import { compileForPhone } from "../../scripts/bundle.ts"
import { holdLimit, leaveOut } from "../../scripts/limits.ts"
import { runPackage, runProgram } from "../../scripts/runProgram.ts"

// The app's own rules in the engine of Android phones. It interprets what browsers compile: most takes it five times as
// long, and a regular expression fifty times. HERMES names the engine, built for this machine.

/** A phone of the middle class, beside one processor of this machine. */
const SLOWER = 4

const mobile = path.join(import.meta.dirname, "../../mobile")

const measureIn = async (engine: string, folder: string) => {
  const source = path.join(folder, "hotPaths.js")
  const bytecode = path.join(folder, "hotPaths.hbc")
  const args = ["export:embed", "--platform", "android", "--dev", "false", "--bytecode", "false"]
  const files = ["--entry-file", "../journeys/benches/engine/hotPaths.ts", "--bundle-output", source]
  await runPackage("expo/bin/cli", [...args, ...files], {
    cwd: mobile,
    env: { BARE_ENGINE: "1", EXPO_OFFLINE: "1", EXPO_NO_TELEMETRY: "1", CI: "1" }
  })
  await compileForPhone(source, bytecode)
  for (const line of (await runProgram(engine, ["-b", bytecode])).trim().split("\n")) {
    const { most, ms, what } = JSON.parse(line)
    holdLimit({ what: `on a phone: ${what}`, measured: ms * SLOWER, most, unit: "ms" })
  }
}

if (env["HERMES"] === undefined) leaveOut("Nothing was measured in a phone's engine: HERMES names none.")
else {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-engine-"))
  try {
    await measureIn(env["HERMES"], folder)
  } finally {
    rmSync(folder, { recursive: true })
  }
}
