import { spawnSync } from "node:child_process"
import { existsSync } from "node:fs"
import { homedir } from "node:os"
import * as path from "node:path"

const usual = [path.join(homedir(), "Android/Sdk"), path.join(homedir(), "Library/Android/sdk")]
const sdk = process.env["ANDROID_HOME"] ?? process.env["ANDROID_SDK_ROOT"] ?? usual.find(existsSync)

/** Where Java is. Android Studio brings its own, which other programs do not find by themselves. */
const java =
  process.env["JAVA_HOME"] ??
  [
    "/Applications/Android Studio.app/Contents/jbr/Contents/Home",
    path.join(homedir(), "android-studio/jbr"),
    "/opt/android-studio/jbr"
  ].find(existsSync)

const expo = (...args: ReadonlyArray<string>): number =>
  spawnSync(process.execPath, [path.resolve("node_modules/expo/bin/cli"), ...args], {
    cwd: "mobile",
    stdio: "inherit",
    env: {
      ...process.env,
      ANDROID_HOME: sdk,
      ...(java !== undefined && { JAVA_HOME: java }),
      EXPO_NO_TELEMETRY: "1",
      EXPO_NO_GIT_STATUS: "1"
    }
  }).status ?? 1

/** Any other variant fetches its code from this machine, and does not start without the cable. */
const RELEASE = ["--variant", "release", "--no-bundler"]

if (sdk === undefined || !existsSync(sdk)) {
  console.error("There is no Android SDK: install Android Studio, or name the SDK's folder in ANDROID_HOME.")
  process.exitCode = 1
} else {
  const chosen = process.argv.slice(2)
  const isVariantChosen = chosen.some((word) => word.startsWith("--variant"))
  process.exitCode =
    // Only a project that is written anew has all that app.json, its plugins and UPDATE_URL say by now.
    expo("prebuild", "--platform", "android", "--no-install") ||
    expo("run:android", ...(isVariantChosen ? [] : RELEASE), ...chosen)
}
