import { DEFAULT_SERVER_SETTINGS } from "@quarnix/contracts/settings/defaultSettings"
import { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import { ServerSettingsPatch } from "@quarnix/contracts/settings/settingsPatches"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import { applyServerSettingsPatch } from "./serverSettingsPatch.ts"

type Stored = Partial<typeof ServerSettings.Encoded>

const read = Schema.decodeUnknownSync(ServerSettings)
const readPatch = Schema.decodeUnknownSync(ServerSettingsPatch)
const write = Schema.encodeSync(ServerSettings)

const script = { id: "a", name: "A", command: "a", icon: "play", runOnWorktreeCreate: false }
const model = { instanceId: "codex", model: "small" }
const [effort, speed] = [
  { id: "reasoningEffort", value: "low" },
  { id: "fast", value: true }
]
const performance = {
  backgroundActivityProfile: "performance",
  automaticGitFetchInterval: 15_000,
  providerHealthRefreshInterval: 60_000
}
const custom = (overrides: object, baseProfile = "balanced") => ({
  schemaVersion: 1,
  profile: "custom",
  baseProfile,
  overrides
})
const plain = (profile: string) => ({ schemaVersion: 1, profile, overrides: {} })

it.each<[string, object, object, object]>([
  [
    "removes an entry that is set to null, and keeps the others",
    { projectAutoPullOverrides: { a: true, b: false } },
    { projectAutoPullOverrides: { a: null, c: true } },
    { projectAutoPullOverrides: { b: false, c: true } }
  ],
  [
    "stores that a case has no scripts",
    { projectScriptOverrides: { a: [script], b: [script] } },
    { projectScriptOverrides: { a: null } },
    { projectScriptOverrides: { a: null, b: [script] } }
  ],
  [
    "replaces all instances",
    { providerInstances: { old: { driver: "codex" } } },
    { providerInstances: { new: { driver: "grok" } } },
    { providerInstances: { new: { driver: "grok" } } }
  ],
  [
    "keeps nothing of the old default model",
    { defaultModelSelection: { ...model, options: [effort] } },
    { defaultModelSelection: { ...model, model: "large" } },
    { defaultModelSelection: { ...model, model: "large" } }
  ],
  [
    "changes one option of a model",
    { textGenerationModelSelection: { ...model, options: [effort, speed] } },
    { textGenerationModelSelection: { options: [{ ...effort, value: "high" }] } },
    { textGenerationModelSelection: { ...model, options: [{ ...effort, value: "high" }, speed] } }
  ],
  [
    "clears the options",
    { textGenerationModelSelection: { ...model, options: [effort] } },
    { textGenerationModelSelection: { options: [] } },
    { textGenerationModelSelection: model }
  ],
  [
    "begins without options after a change of the model",
    { textGenerationModelSelection: { ...model, options: [effort] } },
    { textGenerationModelSelection: { model: "large" } },
    { textGenerationModelSelection: { ...model, model: "large" } }
  ],
  [
    "follows a profile from an older client",
    {},
    { backgroundActivityProfile: "performance" },
    { ...performance, backgroundActivity: plain("performance") }
  ],
  [
    "drops a change that its profile has anyway",
    { ...performance, backgroundActivity: plain("performance") },
    { automaticGitFetchInterval: 15_000 },
    {}
  ],
  [
    "adds an interval to the changes that are there",
    { backgroundActivity: custom({ pauseWhenOnBattery: true }) },
    { automaticGitFetchInterval: 60_000 },
    {
      automaticGitFetchInterval: 60_000,
      backgroundActivity: custom({ automaticGitFetchInterval: 60_000, pauseWhenOnBattery: true })
    }
  ],
  [
    "follows the record where both are given",
    {},
    { backgroundActivity: { profile: "performance" }, backgroundActivityProfile: "battery-saver" },
    { ...performance, backgroundActivity: plain("performance") }
  ],
  [
    "reads what an older document says beside the record",
    { automaticGitFetchInterval: 60_000 },
    { defaultAutoPull: true },
    { defaultAutoPull: true, backgroundActivity: custom({ automaticGitFetchInterval: 60_000 }) }
  ]
])("a patch %s, and touches nothing else", (_, stored: Stored, patch, changed) => {
  const before = read(stored)
  expect(write(applyServerSettingsPatch(before, readPatch(patch)))).toEqual({ ...write(before), ...changed })
})

it("keeps a credential that comes back withheld, and clears one that is emptied", () => {
  const passwordAfter = (serverPassword: string) => {
    const { opencode } = DEFAULT_SERVER_SETTINGS.providers
    const before = {
      ...DEFAULT_SERVER_SETTINGS,
      providers: {
        ...DEFAULT_SERVER_SETTINGS.providers,
        opencode: { ...opencode, serverPassword: "geheim" }
      }
    }
    const patch = readPatch({ providers: { opencode: { serverPassword } } })
    return applyServerSettingsPatch(before, patch).providers.opencode.serverPassword
  }
  expect(["[withheld]", "", "neu"].map(passwordAfter)).toEqual(["geheim", "", "neu"])
})
