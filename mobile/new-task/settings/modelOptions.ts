import type {
  ProviderOptionChoice,
  SelectProviderOptionDescriptor
} from "@quarnix/contracts/providers/providerOptions"
import type { ModelOption, ModelProviderGroup } from "../../models/modelSelection"

/** An effort that is offered on the computer only. */
const NEVER_OFFERED = "ultracode"

/** The choices that can be set here. Others take effect through a keyword in the message. */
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

/** False if the model has disappeared from the list since it was pressed. */
export const canCommitPendingModel = (
  pending: ModelOption,
  providerGroups: ReadonlyArray<ModelProviderGroup>
): boolean =>
  providerGroups.some(({ models }) =>
    models.some(({ isUnavailable, key }) => key === pending.key && isUnavailable !== true)
  )
