import { EventEmitter } from "node:events"
import { readFileSync } from "node:fs"
import { createRequire } from "node:module"
import * as path from "node:path"
import { expect, it } from "vitest"

it("a page gets new style classes also from files that are not in its first bundle", async () => {
  const load = createRequire(import.meta.url)
  load("./metro.config.js")
  const { default: DeltaCalculator } = load("@expo/metro/metro/DeltaBundler/DeltaCalculator")
  const sheet = path.join(import.meta.dirname, "global.css")
  const files = new EventEmitter()
  const transform = async () => ({ dependencies: [], output: [], unstable_transformResultKey: "same text" })
  const firstBundle = new DeltaCalculator(new Set([sheet]), files, { transform, transformOptions: {} })
  const changed = async () => [...(await firstBundle.getDelta({ reset: false })).modified.keys()]
  expect(await changed()).toEqual([])
  const changes = {
    addedFiles: new Map(),
    modifiedFiles: new Map([["settings/SettingsRouteScreen.tsx", {}]]),
    removedFiles: new Map()
  }
  files.emit("change", { changes, rootDir: import.meta.dirname })
  expect(await changed()).toEqual([sheet])
  expect(await changed()).toEqual([])
})

it.each([
  ["@codemirror/language", "@codemirror/commands/dist/index.js", "./composer/editor/noLanguage.js"],
  ["culori", "uniwind/dist/module/core/web/webUtils.js", "./platform/screen/culoriInBrowser.js"]
])("what stands in for %s has all that %s asks for", async (replaced, user, standIn) => {
  const source = readFileSync(path.join(import.meta.dirname, "../node_modules", user), "utf8")
  const [, names] = new RegExp(`import \\{([^}]+)\\} from ["']${replaced}["']`).exec(source)!
  expect(Object.keys(await import(standIn))).toEqual(expect.arrayContaining(names!.trim().split(/,\s*/)))
})
