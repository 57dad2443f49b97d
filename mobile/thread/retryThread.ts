import { isUnanswered } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { CommandId } from "@quarnix/contracts/identifiers"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { UNCONFIRMED } from "../connection/away"
import { computerMethod } from "../connection/computerMethod"
import { threadActionErrorMessage } from "../connection/threadActionErrors"
import { threadCommands } from "../outbox/delivery/threadCommands"
import { updateComposerDraftSettings } from "../outbox/drafts/draftOperations"
import { modelSelectionsEqual } from "../outbox/queue/deliveryRules"
import { uuidv4 } from "../persistence/identifiers"
import { showAlert } from "../platform/screen/alerts"
import { showTopToast } from "../theme/overlays/topToast"
import { chosenSettingsAtom, threadDraftAtom, threadDraftKey } from "./composer/threadDraftAtoms"
import { selectedThreadAtom } from "./creation/threadCreationAtom"

const retry = computerMethod(WS_METHODS.veskoraThreadRetry)

/**
 * Clears the model that was chosen in the field, once the conversation shows it. Until then, the next message would be sent with
 * the model `before`. A model that the user has chosen since stays.
 */
const leaveOnceShown = (thread: ScopedThreadRef, model: ModelSelection, before: ModelSelection): void => {
  const look = () => {
    const isInField = appAtomRegistry.get(threadDraftAtom(thread)).modelSelection === model
    const shown = appAtomRegistry.get(selectedThreadAtom(thread))?.modelSelection
    if (isInField && shown && modelSelectionsEqual(shown, before)) return
    end()
    if (isInField) updateComposerDraftSettings(threadDraftKey(thread), { modelSelection: undefined })
  }
  const end = appAtomRegistry.subscribe(selectedThreadAtom(thread), look)
  look()
}

/**
 * Has the agent try the last turn again, with the model that the field names by now. The new answer arrives with the
 * conversation; a refusal is told here.
 */
export const retryThread = async (thread: ScopedThreadRef): Promise<void> => {
  const { environmentId, threadId } = thread
  const { modelSelection } = appAtomRegistry.get(chosenSettingsAtom(thread))
  const before = appAtomRegistry.get(selectedThreadAtom(thread))?.modelSelection
  try {
    if (modelSelection && before && !modelSelectionsEqual(modelSelection, before)) {
      const commandId = CommandId.make(uuidv4())
      await threadCommands.updateMetadata(environmentId, { commandId, threadId, modelSelection })
      leaveOnceShown(thread, modelSelection, before)
    }
    await retry(environmentId, { threadId })
  } catch (error) {
    // The agent may have begun. A second try at once would have all of it done twice.
    if (isUnanswered(error)) showAlert(UNCONFIRMED.title, UNCONFIRMED.detail)
    else showTopToast(threadActionErrorMessage(error, "重试失败，请稍后再试"))
  }
}
