import type { ModelOption, ModelProviderGroup } from "../../composer/models/modelSelection"
import type {
  ProviderOptionChoice,
  SelectProviderOptionDescriptor
} from "@quarnix/contracts/providers/providerOptions"

/** Only agents at the computer itself work that hard. */
const NEVER_OFFERED = "ultracode"

/** Those that can be set. Some work through a word in the message. */
export const selectableChoices = ({
  options,
  promptInjectedValues = []
}: SelectProviderOptionDescriptor): ReadonlyArray<ProviderOptionChoice> =>
  options.filter(({ id }) => id !== NEVER_OFFERED && !promptInjectedValues.includes(id))

/** The model that waits to be confirmed. Pressed again it keeps the options that were set for it meanwhile. */
export const pendingModelAfterPress = ({
  current,
  pressed,
  pressedIsApplied
}: {
  readonly current: ModelOption | null
  readonly pressed: ModelOption
  readonly pressedIsApplied: boolean
}): ModelOption | null => {
  if (pressedIsApplied) return null
  return current?.key === pressed.key ? current : pressed
}

/** Models go while one is choosing. */
export const canCommitPendingModel = (
  pending: ModelOption,
  providerGroups: ReadonlyArray<ModelProviderGroup>
): boolean =>
  providerGroups.some(({ models }) =>
    models.some(({ isUnavailable, key }) => key === pending.key && isUnavailable !== true)
  )
