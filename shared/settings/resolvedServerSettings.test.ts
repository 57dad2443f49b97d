import { ProjectId } from "@quarnix/contracts/identifiers"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { DEFAULT_SERVER_SETTINGS } from "@quarnix/contracts/settings/defaultSettings"
import { expect, it } from "vitest"
import {
  resolveProjectAgentBrowserAccess,
  resolveProjectAutoPull,
  resolveSourceControlWriterModelSelection
} from "./resolvedServerSettings.ts"

const codex = ProviderInstanceId.make("codex")
const writer = { instanceId: codex, model: "writer" }
const general = DEFAULT_SERVER_SETTINGS.textGenerationModelSelection

const codexIs = (enabled: boolean) => ({
  providers: {
    ...DEFAULT_SERVER_SETTINGS.providers,
    codex: { ...DEFAULT_SERVER_SETTINGS.providers.codex, enabled }
  }
})
const known = (status: object) =>
  [{ instanceId: codex, enabled: true, ...status }] as unknown as Parameters<
    typeof resolveSourceControlWriterModelSelection
  >[1]

it.each([
  ["is chosen", {}, undefined, writer],
  ["is not chosen", { sourceControlWriterModelSelection: null }, undefined, general],
  ["belongs to a provider that is off", codexIs(false), undefined, general],
  ["belongs to a provider that is there", {}, known({}), writer],
  ["belongs to a provider that is away", {}, known({ availability: "unavailable" }), general],
  ["belongs to a provider that the computer does not know", {}, [], general]
])("where a model for commit messages %s", (_, change, providers, chosen) => {
  const settings = {
    ...DEFAULT_SERVER_SETTINGS,
    ...codexIs(true),
    sourceControlWriterModelSelection: writer,
    ...change
  }
  expect(resolveSourceControlWriterModelSelection(settings, providers)).toBe(chosen)
})

it("a case that says nothing of its own follows the computer", () => {
  const own = ProjectId.make("own")
  const other = ProjectId.make("constructor")
  const settings = {
    ...DEFAULT_SERVER_SETTINGS,
    enableAgentBrowserAccess: true,
    projectAgentBrowserAccessOverrides: { [own]: false },
    defaultAutoPull: false,
    projectAutoPullOverrides: { [own]: false }
  }
  expect([own, other].map((id) => resolveProjectAgentBrowserAccess(settings, id))).toEqual([false, true])
  expect([own, other].map((id) => resolveProjectAutoPull(settings, id, true))).toEqual([false, true])
  expect(resolveProjectAutoPull(settings, other)).toBe(false)
})
