import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import type { AttachmentUploadStates } from "./uploadQueue"

export const composerAttachmentUploadsAtom = Atom.make<AttachmentUploadStates>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:composer-attachment-uploads")
)

type Retry = (environmentId: EnvironmentId, attachmentId: string) => void

let retry: Retry = () => undefined

/** The worker that runs the uploads gives its own function here, so that screens need not load it. */
export const handDownRetry = (next: Retry): void => void (retry = next)

export const retryComposerAttachmentUpload: Retry = (environmentId, attachmentId) =>
  retry(environmentId, attachmentId)
