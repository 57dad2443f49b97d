import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import type { SelectProviderOptionDescriptor } from "@quarnix/contracts/providers/providerOptions"
import { expect, it } from "vitest"
import { createModelCapabilities, readCustomModelEntries, toCustomModelSetting } from "./customModels"
import { normalizeModelSlug, resolveSelectableModel } from "./modelSlugs"
import {
  getModelSelectionBooleanOptionValue,
  getModelSelectionStringOptionValue,
  getProviderOptionBooleanSelectionValue,
  getProviderOptionStringSelectionValue
} from "./optionValues"
import {
  applyClaudePromptEffortPrefix,
  isClaudeUltrathinkPrompt,
  resolvePromptInjectedEffort
} from "./promptEffort"
import { getProviderOptionCurrentLabel } from "./providerOptions"

const EFFORT: SelectProviderOptionDescriptor = {
  id: "effort",
  label: "思考深度",
  type: "select",
  options: [{ id: "ultrathink", label: "最深" }],
  promptInjectedValues: ["ultrathink"]
}
const capabilities = { optionDescriptors: [EFFORT] }

it("reads what it can of models that were added by hand, and writes no more than there is to say", () => {
  const models = readCustomModelEntries([
    " a ",
    { slug: "a", name: "又一个" },
    { slug: "b", name: " B ", capabilities: { optionDescriptors: "broken" } },
    { slug: "c", capabilities },
    { slug: "d", capabilities: {} },
    { name: "没有标识" },
    7,
    null
  ])
  expect(models).toEqual([
    { slug: "a", name: "a", capabilities: null },
    { slug: "b", name: "B", capabilities: null },
    { slug: "c", name: "c", capabilities },
    { slug: "d", name: "d", capabilities: { optionDescriptors: [] } }
  ])
  expect(models.map(toCustomModelSetting)).toEqual([
    "a",
    { slug: "b", name: "B" },
    { slug: "c", capabilities },
    "d"
  ])
  expect(readCustomModelEntries({ slug: "a" })).toEqual([])
})

it("gives a model options of its own, however they came", () => {
  const made = createModelCapabilities(capabilities)
  const [effort] = made.optionDescriptors as ReadonlyArray<SelectProviderOptionDescriptor>
  expect(made).toEqual(capabilities)
  expect(effort?.options).not.toBe(EFFORT.options)
  expect(effort?.promptInjectedValues).not.toBe(EFFORT.promptInjectedValues)
})

const WEB = { id: "web", label: "上网", type: "boolean" } as const

it.each([
  [{ ...EFFORT, currentValue: "ultrathink" }, "最深"],
  [{ ...EFFORT, options: [{ id: "high", label: "深", isDefault: true }] }, "深"],
  [{ ...EFFORT, currentValue: "gone" }, undefined],
  [{ ...WEB, currentValue: true }, "On"],
  [{ ...WEB, currentValue: false }, "Off"],
  [WEB, undefined],
  [undefined, undefined]
])("the option %j is set to %s", (descriptor, label) => {
  expect(getProviderOptionCurrentLabel(descriptor)).toBe(label)
})

it.each([
  ["effort", "high", undefined],
  ["web", undefined, false],
  ["gone", undefined, undefined]
])("of %s was chosen the text %s or the switch %s", (id, text, isOn) => {
  const options = [
    { id: "effort", value: "high" },
    { id: "web", value: false },
    { id: "web", value: true }
  ]
  const selection = { instanceId: ProviderInstanceId.make("codex"), model: "m", options }
  expect([
    getProviderOptionStringSelectionValue(options, id),
    getProviderOptionBooleanSelectionValue(options, id)
  ]).toEqual([text, isOn])
  expect([
    getModelSelectionStringOptionValue(selection, id),
    getModelSelectionBooleanOptionValue(selection, id),
    getModelSelectionStringOptionValue(null, id)
  ]).toEqual([text, isOn, undefined])
})

const MODELS = [
  { slug: "gpt-5.4", name: "GPT-5.4" },
  { slug: "m", name: "composer", aliases: ["Fast"] },
  { slug: "composer", name: "Other" }
]

it.each([
  [undefined, " 5.4 ", "gpt-5.4"],
  [null, "5.4", null],
  ["codex", "5.3", null],
  ["codex", "gpt-5.4", "gpt-5.4"],
  ["codex", "COMPOSER", "m"],
  ["codex", "composer", "composer"],
  ["codex", "fast", "m"],
  ["codex", " ", null],
  ["codex", 5.4, null]
])("for the agent %s, %j is the model %s", (driver, wanted, expected) => {
  expect(resolveSelectableModel(driver, wanted, MODELS)).toBe(expected)
})

it("keeps the slug of an agent that has no others for it", () => {
  expect([normalizeModelSlug("5.4"), normalizeModelSlug("5.4", "grok"), normalizeModelSlug(" ")]).toEqual([
    "gpt-5.4",
    "5.4",
    null
  ])
})

it.each([
  [" 核对利息 ", "ultrathink", "Ultrathink:\n核对利息"],
  ["Ultrathink: 核对利息", "ultrathink", "Ultrathink: 核对利息"],
  [" /compact 保留日期", "ultrathink", "/compact 保留日期"],
  ["/材料/合同.pdf 第七条", "ultrathink", "Ultrathink:\n/材料/合同.pdf 第七条"],
  [" 核对利息 ", "high", "核对利息"],
  ["  ", "ultrathink", ""]
])("sends %j with the effort %s as %j", (prompt, effort, expected) => {
  expect(applyClaudePromptEffortPrefix(prompt, effort)).toBe(expected)
})

it("knows an effort that is asked for in the message", () => {
  expect(["请 ULTRATHINK。", "ultrathinking", null].map(isClaudeUltrathinkPrompt)).toEqual([
    true,
    false,
    false
  ])
  expect(
    [" ultrathink ", "high", ""].map((effort) => resolvePromptInjectedEffort(capabilities, effort))
  ).toEqual(["ultrathink", null, null])
})
