import { execFileSync } from "node:child_process"
import { cpSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { afterAll, beforeAll, expect, it } from "vitest"
import { WEB_MARK_FAMILY } from "./markdown/text/look/webMark"

// What Android's build tools are given: the project as Expo writes it from app.json, with all plugins.

const root = path.dirname(import.meta.dirname)
const folder = mkdtempSync(path.join(tmpdir(), "veskora-android-"))
const mobile = path.join(folder, "mobile")

const read = (file: string) => readFileSync(path.join(mobile, "android", file), "utf8")
const manifest = () => read("app/src/main/AndroidManifest.xml")

beforeAll(() => {
  mkdirSync(mobile)
  for (const name of ["app.json", "app.config.js", "package.json", "plugins", "assets"]) {
    cpSync(path.join(root, "mobile", name), path.join(mobile, name), { recursive: true })
  }
  symlinkSync(path.join(root, "node_modules"), path.join(folder, "node_modules"))
  const expo = path.join(root, "node_modules/expo/bin/cli")
  execFileSync(process.execPath, [expo, "prebuild", "--platform", "android", "--no-install"], {
    cwd: mobile,
    env: { ...process.env, CI: "1", EXPO_OFFLINE: "1", EXPO_NO_TELEMETRY: "1" }
  })
}, 120_000)

afterAll(() => rmSync(folder, { recursive: true, force: true }))

it("keeps the open screen when a foldable is opened, a keyboard docked or the letters are made larger", () => {
  const [, followed = ""] = /configChanges="([^"]*)"/.exec(manifest()) ?? []
  expect(followed.split("|")).toEqual(
    expect.arrayContaining(["screenSize", "density", "fontScale", "keyboard", "navigation", "touchscreen"])
  )
})

it("forgets the link that once started the app before the libraries read it", () => {
  const [before = ""] = read("app/src/main/java/com/quarnix/veskora/MainActivity.kt").split("super.onCreate(")
  expect(before).toContain("intent.data = null")
})

it("leaves the errors of a release build the names by which they are known", () => {
  expect(read("app/proguard-rules.pro")).toMatch(/^-keepnames class \* extends .+\.CodedException$/m)
})

it("keeps to rules by which computers in the local network are reached without being asked for", () => {
  const [, target] = /^android\.targetSdkVersion=(\d+)$/m.exec(read("gradle.properties")) ?? []
  expect(Number(target) <= 36 || manifest().includes("ACCESS_LOCAL_NETWORK")).toBe(true)
})

it("brings the typeface by which links into the web are marked, under its name", () => {
  const fonts = path.join(mobile, "android/app/src/main/assets/fonts")
  expect(existsSync(path.join(fonts, `${WEB_MARK_FAMILY}.otf`))).toBe(true)
})

it("asks for nothing that the app does not use", () => {
  const asked = Array.from(manifest().matchAll(/<uses-permission [^>]*>/g), ([line]) => line)
    .filter((line) => !line.includes('tools:node="remove"'))
    .map((line) => {
      const [, name] = /android:name="android\.permission\.(\w+)"/.exec(line) ?? []
      const [, last] = /maxSdkVersion="(\d+)"/.exec(line) ?? []
      return last === undefined ? name : `${name} up to ${last}`
    })
  expect(asked).toEqual([
    "CAMERA",
    "INTERNET",
    "MODIFY_AUDIO_SETTINGS",
    "RECORD_AUDIO",
    "VIBRATE",
    "WRITE_EXTERNAL_STORAGE up to 28"
  ])
})
