import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { ProviderDriverKind, ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { DEFAULT_SERVER_SETTINGS } from "@quarnix/contracts/settings/defaultSettings"
import type { ServerSettings } from "@quarnix/contracts/settings/serverSettings"
import { expect, it } from "vitest"
import { applyServerSettingsPatch } from "./serverSettingsPatch.ts"
import {
  filterSharedServerPatch,
  findSharedSettingsMismatches,
  pickSharedServerSettings,
  splitSharedServerPatch
} from "./sharedServerSettings.ts"

const CAPABLE = { repositoryIdentity: false, threadAutoSettlement: true, threadRestartContinuation: true }
const WITHOUT_RESTARTS = { repositoryIdentity: false, threadAutoSettlement: true }

const [office, home] = [EnvironmentId.make("office"), EnvironmentId.make("home")]
const writer = ProviderInstanceId.make("writer")

const settings = (change: Partial<ServerSettings> = {}): ServerSettings => ({
  ...DEFAULT_SERVER_SETTINGS,
  ...change
})
const withWriter = (driver: string, enabled = true) => ({
  providerInstances: { [writer]: { driver: ProviderDriverKind.make(driver), enabled } }
})
const writes = { textGenerationModelSelection: { instanceId: writer, model: "large" } }
const codexOff = {
  providers: {
    ...DEFAULT_SERVER_SETTINGS.providers,
    codex: { ...DEFAULT_SERVER_SETTINGS.providers.codex, enabled: false }
  }
}

it.each([
  ["a shared setting", { sidebarAutoSettleOnMerge: false }, {}, CAPABLE, true],
  ["a setting of its own", { enableAgentDeviceAccess: true }, {}, CAPABLE, false],
  ["what only one of them can do", { continueThreadsAfterServerUpdate: true }, {}, WITHOUT_RESTARTS, false],
  ["what both can do", { continueThreadsAfterServerUpdate: true }, {}, CAPABLE, true],
  ["a model of the same provider", { ...withWriter("codex"), ...writes }, withWriter("codex"), CAPABLE, true],
  [
    "a model whose name means another provider there",
    { ...withWriter("codex"), ...writes },
    withWriter("grok"),
    CAPABLE,
    false
  ],
  [
    "a model whose provider is off there",
    { ...withWriter("codex"), ...writes },
    withWriter("codex", false),
    CAPABLE,
    false
  ],
  [
    "a model whose provider is off on the first",
    { ...writes, ...withWriter("codex", false) },
    {},
    CAPABLE,
    false
  ],
  ["a built-in provider that is off there", {}, codexOff, CAPABLE, false],
  [
    "a model without options, told in two ways",
    {
      ...withWriter("codex"),
      textGenerationModelSelection: { ...writes.textGenerationModelSelection, options: [] }
    },
    { ...withWriter("codex"), ...writes },
    CAPABLE,
    false
  ]
])("compares %s, and what is sent removes the difference", (_, first, second, capabilities, differs) => {
  const mismatches = (other: ServerSettings) =>
    findSharedSettingsMismatches({
      primaryEnvironmentId: office,
      primarySettings: settings(first),
      primaryCapabilities: CAPABLE,
      environments: [
        {
          environmentId: office,
          label: "办公室",
          syncEligible: true,
          settings: settings(first),
          capabilities: CAPABLE
        },
        { environmentId: home, label: "家里", syncEligible: true, settings: other, capabilities }
      ]
    })
  const other = settings(second)
  expect(mismatches(other)).toEqual(differs ? [{ environmentId: home, label: "家里" }] : [])
  const sent = filterSharedServerPatch(
    pickSharedServerSettings(settings(first), CAPABLE),
    capabilities,
    other,
    settings(first)
  )
  expect(mismatches(applyServerSettingsPatch(other, sent))).toEqual([])
})

it("tells what of a change is for all computers", () => {
  const shared = { sidebarAutoSettleAfterDays: null, newWorktreesStartFromOrigin: false }
  const local = { enableAgentDeviceAccess: true }
  expect(splitSharedServerPatch({ ...local, ...shared })).toEqual({ sharedPatch: shared, localPatch: local })
})
