import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { CommandId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../connection/computerMethod"
import { threadActionErrorMessage } from "../connection/threadActionErrors"
import { threadCommands } from "../outbox/delivery/threadCommands"
import { updateComposerDraftSettings } from "../outbox/drafts/draftOperations"
import { uuidv4 } from "../persistence/identifiers"
import { showTopToast } from "../theme/overlays/topToast"
import { chosenSettingsAtom, threadDraftKey } from "./composer/threadDraftAtoms"

const retry = computerMethod(WS_METHODS.veskoraThreadRetry)

/**
 * Has the agent try the last turn again, with the model that the field names by now. The new answer arrives with the
 * conversation; a refusal is told here.
 */
export const retryThread = async (thread: ScopedThreadRef): Promise<void> => {
  const { environmentId, threadId } = thread
  const { modelSelection } = appAtomRegistry.get(chosenSettingsAtom(thread))
  try {
    if (modelSelection !== undefined) {
      const commandId = CommandId.make(uuidv4())
      await threadCommands.updateMetadata(environmentId, { commandId, threadId, modelSelection })
      // The conversation has it now.
      updateComposerDraftSettings(threadDraftKey(thread), { modelSelection: undefined })
    }
    await retry(environmentId, { threadId })
  } catch (error) {
    showTopToast(threadActionErrorMessage(error, "重试失败，请稍后再试"))
  }
}
