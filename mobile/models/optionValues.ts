import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import type {
  ProviderOptionSelection,
  ProviderOptionSelections
} from "@quarnix/contracts/providers/providerOptions"

// What was chosen for one option. A value of another type than the option has counts as none.

type Value = ProviderOptionSelection["value"]

const chosenValue = (selections: ProviderOptionSelections | undefined, optionId: string): Value | undefined =>
  selections?.find(({ id }) => id === optionId)?.value

export const getProviderOptionStringSelectionValue = (
  selections: ProviderOptionSelections | undefined,
  optionId: string
): string | undefined => {
  const value = chosenValue(selections, optionId)
  return typeof value === "string" ? value : undefined
}

export const getProviderOptionBooleanSelectionValue = (
  selections: ProviderOptionSelections | undefined,
  optionId: string
): boolean | undefined => {
  const value = chosenValue(selections, optionId)
  return typeof value === "boolean" ? value : undefined
}

export const getModelSelectionStringOptionValue = (
  selection: ModelSelection | null | undefined,
  optionId: string
): string | undefined => getProviderOptionStringSelectionValue(selection?.options, optionId)

export const getModelSelectionBooleanOptionValue = (
  selection: ModelSelection | null | undefined,
  optionId: string
): boolean | undefined => getProviderOptionBooleanSelectionValue(selection?.options, optionId)
