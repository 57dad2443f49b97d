import * as Schema from "effect/Schema"
import * as SchemaTransformation from "effect/SchemaTransformation"
import { TrimmedNonEmptyString } from "../schema.ts"

export const ProviderOptionDescriptorType = Schema.Literals(["select", "boolean"])
export type ProviderOptionDescriptorType = typeof ProviderOptionDescriptorType.Type

export const ProviderOptionChoice = Schema.Struct({
  id: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  description: Schema.optionalKey(TrimmedNonEmptyString),
  isDefault: Schema.optionalKey(Schema.Boolean)
})
export type ProviderOptionChoice = typeof ProviderOptionChoice.Type

export const SelectProviderOptionDescriptor = Schema.Struct({
  id: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  description: Schema.optionalKey(TrimmedNonEmptyString),
  type: Schema.Literal("select"),
  options: Schema.Array(ProviderOptionChoice),
  currentValue: Schema.optionalKey(TrimmedNonEmptyString),
  /** Choices that work through a keyword in the prompt and are no setting of the agent. */
  promptInjectedValues: Schema.optionalKey(Schema.Array(TrimmedNonEmptyString))
})
export type SelectProviderOptionDescriptor = typeof SelectProviderOptionDescriptor.Type

export const BooleanProviderOptionDescriptor = Schema.Struct({
  id: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  description: Schema.optionalKey(TrimmedNonEmptyString),
  type: Schema.Literal("boolean"),
  currentValue: Schema.optionalKey(Schema.Boolean)
})
export type BooleanProviderOptionDescriptor = typeof BooleanProviderOptionDescriptor.Type

/** An option of a model, such as its reasoning effort. */
export const ProviderOptionDescriptor = Schema.Union([
  SelectProviderOptionDescriptor,
  BooleanProviderOptionDescriptor
])
export type ProviderOptionDescriptor = typeof ProviderOptionDescriptor.Type

/** The id of a choice, or on and off. */
export const ProviderOptionSelectionValue = Schema.Union([TrimmedNonEmptyString, Schema.Boolean])
export type ProviderOptionSelectionValue = typeof ProviderOptionSelectionValue.Type

export const ProviderOptionSelection = Schema.Struct({
  id: TrimmedNonEmptyString,
  value: ProviderOptionSelectionValue
})
export type ProviderOptionSelection = typeof ProviderOptionSelection.Type

/** Reads the form of older peers, an object from option to value. What cannot be a selection is skipped. */
export const coerceLegacyOptionsObjectToArray = (
  options: Readonly<Record<string, unknown>>
): ReadonlyArray<ProviderOptionSelection> =>
  Object.entries(options).flatMap(([key, chosen]) => {
    const id = key.trim()
    const value = typeof chosen === "string" ? chosen.trim() : chosen
    const usable = id !== "" && value !== "" && (typeof value === "string" || typeof value === "boolean")
    return usable ? [{ id, value }] : []
  })

const SelectionList = Schema.Array(ProviderOptionSelection)

const LegacySelections = Schema.Record(Schema.String, Schema.Unknown).pipe(
  Schema.decodeTo(
    SelectionList,
    SchemaTransformation.transform({
      decode: coerceLegacyOptionsObjectToArray,
      encode: (list): Readonly<Record<string, unknown>> =>
        Object.fromEntries(list.map(({ id, value }) => [id, value]))
    })
  )
)

/** The user's choices for one model. Both forms are read; what is written is always the list, because it comes first. */
export const ProviderOptionSelections = Schema.Union([SelectionList, LegacySelections])
export type ProviderOptionSelections = typeof ProviderOptionSelections.Type

export const ModelCapabilities = Schema.Struct({
  optionDescriptors: Schema.optionalKey(Schema.Array(ProviderOptionDescriptor))
})
export type ModelCapabilities = typeof ModelCapabilities.Type

/** A model that the user added by hand. Without a name its slug is shown. */
export const CustomModelEntry = Schema.Struct({
  slug: TrimmedNonEmptyString,
  name: Schema.optionalKey(TrimmedNonEmptyString),
  capabilities: Schema.optionalKey(ModelCapabilities)
})
export type CustomModelEntry = typeof CustomModelEntry.Type

/** A bare slug, or a record where there is more to say than the slug. */
export const CustomModelSetting = Schema.Union([Schema.String, CustomModelEntry])
export type CustomModelSetting = typeof CustomModelSetting.Type
