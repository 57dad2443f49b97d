import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import {
  isProviderDriverKind,
  ProviderDriverKind,
  ProviderInstanceConfig,
  ProviderInstanceConfigMap,
  ProviderInstanceEnvironmentVariable
} from "./providerInstances.ts"
import { CustomModelSetting, ProviderOptionSelections } from "./providerOptions.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error._tag)

describe("what a provider record reads", () => {
  it.each([
    ["a driver kind is trimmed first", ProviderDriverKind, " codex ", "codex"],
    ["64 characters", ProviderDriverKind, ` ${"a".repeat(64)} `, "a".repeat(64)],
    ["65 characters", ProviderDriverKind, "a".repeat(65), "SchemaError"],
    ["a dot", ProviderDriverKind, "claude.agent", "SchemaError"],
    [
      "a secret keeps its white space",
      ProviderInstanceEnvironmentVariable,
      { name: " _KEY ", value: " s\n" },
      { name: "_KEY", value: " s\n", sensitive: false }
    ],
    [
      "a withheld value is told from an empty one",
      ProviderInstanceEnvironmentVariable,
      { name: "KEY", sensitive: true, valueRedacted: true },
      { name: "KEY", value: "", sensitive: true, valueRedacted: true }
    ],
    [
      "an instance that does not say whether it is on",
      ProviderInstanceConfig,
      { driver: "codex", config: null },
      { driver: "codex", config: null }
    ],
    [
      "instances by id",
      ProviderInstanceConfigMap,
      { codex: { driver: "codex" }, work: { driver: "codex", enabled: false } },
      { codex: { driver: "codex" }, work: { driver: "codex", enabled: false } }
    ],
    ["a bare slug is not trimmed", CustomModelSetting, " m ", " m "],
    [
      "the older form of selections",
      ProviderOptionSelections,
      { reasoningEffort: " high ", fast: true, budget: 3, " ": "x", tone: "  ", 7: false },
      [
        { id: "7", value: false },
        { id: "reasoningEffort", value: "high" },
        { id: "fast", value: true }
      ]
    ],
    [
      "a list is not read as the older form",
      ProviderOptionSelections,
      [{ id: "a", value: 3 }],
      "SchemaError"
    ],
    ["an empty object", ProviderOptionSelections, {}, []]
  ] as const)("%s", (_, schema, value, expected) => {
    expect(decoded(schema, value)).toEqual(expected)
  })
})

it("writes selections as a list, whichever form they came in", () => {
  const selections = Schema.decodeUnknownSync(ProviderOptionSelections)({ effort: "low" })
  expect(Schema.encodeSync(ProviderOptionSelections)(selections)).toEqual([{ id: "effort", value: "low" }])
  expect(Schema.encodeSync(ProviderOptionSelections)([])).toEqual([])
})

it("does not take text with white space around it for a driver kind", () => {
  expect([isProviderDriverKind("codex"), isProviderDriverKind(" codex ")]).toEqual([true, false])
})
