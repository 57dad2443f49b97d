import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { clearAttachmentChunkCache } from "../connection/assets/assetUrlAttachments"
import { areComputersOpenAtom } from "../connection/computers/computersAccess"
import { forgetUploadsOf } from "./attachments/ownerlessUploads"
import { composerDrafts } from "./drafts/composerDrafts"
import { clearComposerDraftsEnvironment } from "./drafts/draftOperations"
import { clearThreadOutboxEnvironment } from "./queue/removeQueuedMessages"

/** Deletes the drafts for a removed computer, the messages that wait for it, and the files fetched from it. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await clearAttachmentChunkCache(environmentId)
    // The computer belongs to another account, whose drafts are put away by loading them. The present user may have
    // drafts for the same computer, which stay.
    if (!appAtomRegistry.get(areComputersOpenAtom)) return composerDrafts.ensureLoaded()
    // The drafts first: that of a waiting task is found by its message.
    await clearComposerDraftsEnvironment(environmentId)
    await clearThreadOutboxEnvironment(environmentId)
    await forgetUploadsOf(environmentId)
  })
