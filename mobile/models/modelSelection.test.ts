import { ProviderDriverKind, ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { ServerProvider, ServerProviderModel } from "@quarnix/contracts/server/providerStatus"
import { expect, it } from "vitest"
import { buildModelPickerCatalog } from "./modelPickerCatalog"
import {
  buildModelOptions,
  groupByProvider,
  isModelSelectionUnavailable,
  type ModelConfig,
  resolveNewTaskModelSelection
} from "./modelSelection"
import { applyProviderOptionSelection, getProviderOptionDescriptors } from "./providerOptions"

const model = (slug: string, more: Partial<ServerProviderModel> = {}): ServerProviderModel => ({
  slug,
  name: slug,
  isCustom: false,
  capabilities: null,
  ...more
})

const agent = (
  id: string,
  models: ReadonlyArray<ServerProviderModel>,
  more: Partial<ServerProvider> = {}
) => ({
  instanceId: ProviderInstanceId.make(id),
  driver: ProviderDriverKind.make(id),
  enabled: true,
  installed: true,
  version: null,
  status: "ready" as const,
  auth: { status: "authenticated" as const },
  checkedAt: "",
  models,
  slashCommands: [],
  skills: [],
  ...more
})

const EFFORT = {
  id: "effort",
  label: "思考深度",
  type: "select" as const,
  options: [
    { id: "low", label: "浅" },
    { id: "high", label: "深", isDefault: true },
    { id: "ultra", label: "最深" }
  ],
  promptInjectedValues: ["ultra"]
}

const config = (...providers: ReadonlyArray<ServerProvider>): ModelConfig => ({
  providers,
  settings: { providerInstances: {} }
})

const chosen = (id: string, slug: string, options?: ReadonlyArray<{ id: string; value: string }>) => ({
  instanceId: ProviderInstanceId.make(id),
  model: slug,
  ...(options && { options })
})

it.each([
  [
    "an agent that is signed out, which the computer itself judges",
    "codex",
    { auth: { status: "unauthenticated" } },
    false
  ],
  ["one whose models come and go, with the model there", "antigravity", {}, false],
  ["signed out", "antigravity", { auth: { status: "unauthenticated" } }, true],
  ["not reachable", "antigravity", { availability: "unavailable" }, true],
  ["without the model", "antigravity", { models: [] }, true]
] as const)("tells whether a model can run: %s", (_, id, more, isUnavailable) => {
  const known = config(agent(id, [model("m")], more))
  expect(isModelSelectionUnavailable(known, chosen(id, "m"))).toBe(isUnavailable)
  const current = buildModelOptions(known, chosen(id, "m")).find(({ key }) => key === `${id}:m`)
  expect(current?.isUnavailable ?? false).toBe(isUnavailable)
})

it("keeps the user's options as far as the model knows them", () => {
  const known = config(agent("codex", [model("m", { capabilities: { optionDescriptors: [EFFORT] } })]))
  const selected = (value: string) =>
    buildModelOptions(
      known,
      chosen("codex", "m", [
        { id: "effort", value },
        { id: "gone", value: "x" }
      ])
    )[0]?.selection.options
  expect(selected("low")).toEqual([{ id: "effort", value: "low" }])
  // "ultra" works through the prompt, so the option itself stays at its default.
  expect(selected("ultra")).toEqual([{ id: "effort", value: "high" }])
  expect(buildModelOptions(known, null)[0]?.selection).toEqual(chosen("codex", "m"))
})

it("changes one option, and refuses what it cannot be", () => {
  const descriptors = getProviderOptionDescriptors({
    caps: { optionDescriptors: [EFFORT, { id: "web", label: "上网", type: "boolean" }] }
  })
  expect(applyProviderOptionSelection(descriptors, { id: "web", value: true })).toEqual([
    { id: "effort", value: "high" },
    { id: "web", value: true }
  ])
  for (const wrong of [
    { id: "web", value: "on" },
    { id: "effort", value: "none" },
    { id: "gone", value: true }
  ]) {
    expect(applyProviderOptionSelection(descriptors, wrong)).toBeNull()
  }
})

it("begins a task with the draft's model, the case's, the last one, or the default", () => {
  const modelOptions = buildModelOptions(
    config(agent("codex", [model("a"), model("b", { isDefault: true })])),
    null
  )
  const [draft, project, last] = ["d", "p", "l"].map((slug) => chosen("codex", slug))
  const begin = (given: object) => resolveNewTaskModelSelection({ modelOptions, ...given })?.model
  expect([
    begin({ draftSelection: draft, projectDefaultSelection: project }),
    begin({ projectDefaultSelection: project, stickySelection: last }),
    begin({ stickySelection: last }),
    begin({}),
    begin({ modelOptions: [] })
  ]).toEqual(["d", "p", "l", "b", undefined])
})

it("shows the agents that most use, and the one in use; a search opens all", () => {
  const providerGroups = groupByProvider(
    buildModelOptions(
      config(
        agent("codex", [model("gpt-5"), model("gpt-4", { isLegacy: true })]),
        agent("own", [model("yuan")]),
        agent("other", [model("gpt-oss")])
      ),
      null
    )
  )
  const rows = (more: object) =>
    buildModelPickerCatalog({
      providerGroups,
      searchQuery: "",
      providerExpansionOverrides: new Set(),
      appliedKey: "own:yuan",
      ...more
    }).map(({ key }) => key)
  expect(rows({})).toEqual([
    "provider:codex",
    "model:codex:gpt-5",
    "provider:own",
    "model:own:yuan",
    "provider:other"
  ])
  expect(rows({ providerExpansionOverrides: new Set(["codex", "other"]) })).toEqual([
    "provider:codex",
    "provider:own",
    "model:own:yuan",
    "provider:other",
    "model:other:gpt-oss"
  ])
  expect(rows({ searchQuery: " GPT " })).toEqual([
    "provider:codex",
    "model:codex:gpt-5",
    "provider:other",
    "model:other:gpt-oss"
  ])
  expect(rows({ searchQuery: "yuan" })).toEqual(["model:own:yuan"])
  expect(rows({ appliedKey: "codex:gpt-4" })).toContain("model:codex:gpt-4")
})

it("models of one name say whose they are", () => {
  const opus = model("claude-opus-4-6")
  const gateway = [
    model("a/claude-opus-4-6", { subProvider: "甲网关" }),
    model("b/claude-opus-4-6"),
    model("glm-5-2")
  ]
  const options = buildModelOptions(config(agent("claudeAgent", [opus]), agent("opencode", gateway)), null)
  expect(options.map(({ origin }) => origin)).toEqual([
    "Claude",
    "opencode · 甲网关",
    "opencode · b/claude-opus-4-6",
    undefined
  ])
  const firm = agent("claude_firm", [opus], { driver: ProviderDriverKind.make("claudeAgent") })
  const accounts = buildModelOptions(config(agent("claudeAgent", [opus]), firm), null)
  expect(accounts.map(({ origin }) => origin)).toEqual(["Claude · claudeAgent", "Claude · claude_firm"])
})
