import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { areComputersOpenAtom } from "../connection/computers/computersAccess"
import { clearAttachmentChunkCache } from "../connection/assets/assetUrlAttachments"
import { composerDrafts } from "./drafts/composerDrafts"
import { clearComposerDraftsEnvironment } from "./drafts/draftOperations"
import { clearThreadOutboxEnvironment } from "./queue/removeQueuedMessages"

/** What was typed for a computer, what waits for it, and what was fetched from it to be looked at, goes with it. */
export default (environmentId: EnvironmentId) =>
  Effect.tryPromise(async () => {
    await clearAttachmentChunkCache(environmentId)
    // It belongs to another account. What that has typed is put away by reading the drafts, and waits for its return;
    // the present user may have drafts of her own for the same computer.
    if (!appAtomRegistry.get(areComputersOpenAtom)) return composerDrafts.ensureLoaded()
    // The drafts first: that of a waiting task is found by its message.
    await clearComposerDraftsEnvironment(environmentId)
    await clearThreadOutboxEnvironment(environmentId)
  })
