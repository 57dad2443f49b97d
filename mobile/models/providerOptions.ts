import {
  DEFAULT_PROVIDER_INTERACTION_MODE,
  type ProviderInteractionMode
} from "@quarnix/contracts/orchestration/turnInputs"
import type {
  ModelCapabilities,
  ProviderOptionDescriptor,
  ProviderOptionSelection,
  ProviderOptionSelections,
  SelectProviderOptionDescriptor
} from "@quarnix/contracts/providers/providerOptions"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"

/** An agent that cannot plan always works in the default mode. */
export const resolveProviderInteractionMode = (
  provider: Pick<ServerProvider, "showInteractionModeToggle"> | undefined,
  mode: ProviderInteractionMode | undefined
): ProviderInteractionMode =>
  provider?.showInteractionModeToggle === false
    ? DEFAULT_PROVIDER_INTERACTION_MODE
    : (mode ?? DEFAULT_PROVIDER_INTERACTION_MODE)

const defaultChoice = ({ options }: SelectProviderOptionDescriptor) =>
  options.find(({ isDefault }) => isDefault === true)?.id

/**
 * The value that an option gets for what the user chose. One that works through the prompt, such as "ultrathink", leaves the
 * option at its default.
 */
const resolvedChoice = (
  descriptor: SelectProviderOptionDescriptor,
  wish: ProviderOptionSelection["value"] | undefined
): string | undefined => {
  const { currentValue, options, promptInjectedValues = [] } = descriptor
  const wished = typeof wish === "string" ? wish.trim() : ""
  if (wished !== "" && options.length === 0) return wished
  const isChoice = options.some(({ id }) => id === wished)
  if (isChoice) return promptInjectedValues.includes(wished) ? defaultChoice(descriptor) : wished
  return currentValue ?? defaultChoice(descriptor)
}

/** A model's options as the user has set them. */
export const getProviderOptionDescriptors = ({
  caps,
  selections = []
}: {
  readonly caps: ModelCapabilities
  readonly selections?: ProviderOptionSelections | undefined
}): ReadonlyArray<ProviderOptionDescriptor> =>
  (caps.optionDescriptors ?? []).map((descriptor): ProviderOptionDescriptor => {
    const wish = selections.find(({ id }) => id === descriptor.id)?.value ?? descriptor.currentValue
    if (descriptor.type === "boolean") {
      return typeof wish === "boolean" ? { ...descriptor, currentValue: wish } : descriptor
    }
    const { currentValue, ...rest } = descriptor
    const value = resolvedChoice(descriptor, typeof wish === "string" ? wish : currentValue)
    return value === undefined ? rest : { ...rest, currentValue: value }
  })

export const getProviderOptionCurrentValue = (
  descriptor: ProviderOptionDescriptor
): ProviderOptionSelection["value"] | undefined =>
  descriptor.type === "boolean"
    ? descriptor.currentValue
    : (descriptor.currentValue ?? defaultChoice(descriptor))

/** "On" or "Off" for a switch. It stays English, as screens draw a switch and not the word. */
export const getProviderOptionCurrentLabel = (
  descriptor: ProviderOptionDescriptor | undefined
): string | undefined => {
  if (descriptor === undefined) return undefined
  const value = getProviderOptionCurrentValue(descriptor)
  if (descriptor.type === "select") return descriptor.options.find(({ id }) => id === value)?.label
  if (value === undefined) return undefined
  return value ? "On" : "Off"
}

const buildProviderOptionSelectionsFromDescriptors = (
  descriptors: ReadonlyArray<ProviderOptionDescriptor>
): ProviderOptionSelections =>
  descriptors.flatMap((descriptor) => {
    const value = getProviderOptionCurrentValue(descriptor)
    return value === undefined ? [] : [{ id: descriptor.id, value }]
  })

/** The options that the user chose, and no others: the rest stays the agent's own, also when that changes. */
export const buildExplicitProviderOptionSelectionsFromDescriptors = (
  descriptors: ReadonlyArray<ProviderOptionDescriptor>,
  explicit: ProviderOptionSelections = []
): ProviderOptionSelections | undefined => {
  const chosen = buildProviderOptionSelectionsFromDescriptors(descriptors).filter(({ id }) =>
    explicit.some((each) => each.id === id)
  )
  return chosen.length === 0 ? undefined : chosen
}

/** All selections after one change, or null if the option does not take that value. */
export const applyProviderOptionSelection = (
  descriptors: ReadonlyArray<ProviderOptionDescriptor>,
  { id, value }: ProviderOptionSelection
): ProviderOptionSelections | null => {
  const changed = descriptors.map((descriptor): ProviderOptionDescriptor | null => {
    if (descriptor.id !== id) return descriptor
    if (descriptor.type === "boolean")
      return typeof value === "boolean" ? { ...descriptor, currentValue: value } : null
    return typeof value === "string" && descriptor.options.some((choice) => choice.id === value)
      ? { ...descriptor, currentValue: value }
      : null
  })
  const valid = changed.filter((descriptor) => descriptor !== null)
  const isTaken =
    valid.length === descriptors.length && descriptors.some((descriptor) => descriptor.id === id)
  return isTaken ? buildProviderOptionSelectionsFromDescriptors(valid) : null
}
