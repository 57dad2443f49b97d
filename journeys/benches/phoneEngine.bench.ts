import { mkdtempSync, readFileSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { runInHermes, whyNoHermes } from "../../scripts/hermes.ts"
import { holdLimit, leaveOut } from "../../scripts/limits.ts"
import { runPackage } from "../../scripts/runProgram.ts"

// The app's own rules in the engine of Android phones. It interprets what browsers compile: most takes it five times as
// long, and a regular expression fifty times.

/** How many times slower a mid-range phone's processor is than this machine's. */
const SLOWER = 4

const mobile = path.join(import.meta.dirname, "../../mobile")

/** The hot paths with all that they need, bundled as the app is. */
const bundleHotPaths = async (): Promise<string> => {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-engine-"))
  const output = path.join(folder, "hotPaths.js")
  const entry = "../journeys/benches/engine/hotPaths.ts"
  const options = ["--platform", "android", "--dev", "false", "--bytecode", "false"]
  try {
    await runPackage(
      "expo/bin/cli",
      ["export:embed", ...options, "--entry-file", entry, "--bundle-output", output],
      { cwd: mobile, env: { BARE_ENGINE: "1", EXPO_OFFLINE: "1", EXPO_NO_TELEMETRY: "1", CI: "1" } }
    )
    return readFileSync(output, "utf8")
  } finally {
    rmSync(folder, { recursive: true })
  }
}

const reason = await whyNoHermes()
if (reason !== undefined) leaveOut(`Nothing was measured in the phones' own engine: ${reason}.`)
else {
  const lines = (await runInHermes(await bundleHotPaths())).trim().split("\n")
  for (const line of lines) {
    const { most, ms, what } = JSON.parse(line)
    holdLimit({ what: `on a phone: ${what}`, measured: ms * SLOWER, most, unit: "ms" })
  }
}
