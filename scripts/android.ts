import { spawnSync } from "node:child_process"
import { existsSync } from "node:fs"
import { homedir } from "node:os"
import * as path from "node:path"

const usual = [path.join(homedir(), "Android/Sdk"), path.join(homedir(), "Library/Android/sdk")]
const sdk = process.env["ANDROID_HOME"] ?? process.env["ANDROID_SDK_ROOT"] ?? usual.find(existsSync)

if (sdk === undefined || !existsSync(sdk)) {
  console.error("There is no Android SDK: install Android Studio, or name the SDK's folder in ANDROID_HOME.")
  process.exitCode = 1
} else {
  const expo = path.resolve("node_modules/expo/bin/cli")
  const { status } = spawnSync(process.execPath, [expo, "run:android", ...process.argv.slice(2)], {
    cwd: "mobile",
    stdio: "inherit",
    env: { ...process.env, ANDROID_HOME: sdk, EXPO_NO_TELEMETRY: "1" }
  })
  process.exitCode = status ?? 1
}
