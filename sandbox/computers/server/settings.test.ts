import { ServerSettingsPatch } from "@quarnix/contracts/settings/settingsPatches"
import * as Schema from "effect/Schema"
import { afterEach, beforeEach, expect, it } from "vitest"
import { openStore, type Store } from "../../store.ts"
import { temporaryFolder } from "../../temporaryFolder.testing.ts"
import { layOutComputerTables } from "../computerTables.ts"
import { Documents } from "../documents.ts"
import { Settings } from "./settings.ts"

let data: string
let store: Store
const open = () => new Settings(new Documents(store, "office"))
const patch = Schema.decodeUnknownSync(ServerSettingsPatch)

beforeEach(() => {
  data = temporaryFolder()
  store = openStore(data)
  layOutComputerTables(store)
})
afterEach(() => {
  store.close()
})

it("changes what a patch names and nothing beside it, and remembers it", () => {
  const settings = open()
  const before = settings.now
  settings.change(
    patch({
      observability: { otlpTracesUrl: "http://traces" },
      projectAutoPullOverrides: { a: true, b: false }
    })
  )
  settings.change(
    patch({ observability: { otlpMetricsUrl: "http://metrics" }, projectAutoPullOverrides: { a: null } })
  )
  settings.change(patch({ providers: { codex: { enabled: false } }, sidebarAutoSettleAfterDays: null }))
  const { codex } = before.providers
  const expected = {
    ...before,
    observability: { otlpTracesUrl: "http://traces", otlpMetricsUrl: "http://metrics" },
    projectAutoPullOverrides: { b: false },
    providers: { ...before.providers, codex: { ...codex, enabled: false } },
    sidebarAutoSettleAfterDays: null
  }
  expect(settings.now).toEqual(expected)
  expect(open().now).toEqual(expected)
})

it("keeps of a credential only that it is set, until it is cleared", () => {
  const settings = open()
  const passwordAfter = (serverPassword: string) =>
    settings.change(patch({ providers: { opencode: { serverPassword } } })).providers.opencode.serverPassword
  const withheld = passwordAfter("geheim")
  expect(withheld).not.toBe("")
  expect(passwordAfter(withheld)).toBe(withheld)
  const kept = store.prepare("SELECT document FROM computer_documents WHERE name = 'settings'").get()
  expect(kept?.["document"]).not.toContain("geheim")
  expect(passwordAfter("")).toBe("")
})
