import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { isWaiting } from "@quarnix/shared/isWaiting"
import { logFailure } from "@quarnix/shared/logFailure"
import { makeTurns } from "@quarnix/shared/turns"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { serverEnvironment } from "../../connection/environmentServers"
import { environmentShell } from "../../connection/environmentShells"
import { files } from "../../platform/storage/files/files"
import { lookInto } from "../delivery/arrival"
import { shouldRetryThreadOutboxDelivery } from "../queue/deliveryRules"
import { isSameUpload, isComposerAttachmentUploadReferenced, type Upload } from "./attachmentOwners"
import { type DraftComposerAttachment, SentTo } from "./draftAttachment"
import { isAssetAttachmentNotFoundFailure, uploadRoadTo } from "./uploadRoads"

// Uploads on a computer that no field and no queued message needs any more. If such an upload was sent, a conversation may
// show it. So it is remembered here until the computer has said whether one does, and deleted there only if none does.

const OwnerlessUpload = Schema.Struct({
  uploadEnvironmentId: EnvironmentId,
  uploadedAttachmentId: Schema.String,
  /** Absent if the upload was never sent to a conversation. */
  sentTo: Schema.optionalKey(SentTo),
  /** When the last draft or message that needed the upload was deleted, in milliseconds since the epoch. */
  since: Schema.Number
})
type OwnerlessUpload = typeof OwnerlessUpload.Type
type OwnerlessUploads = ReadonlyArray<OwnerlessUpload>

const Stored = Schema.fromJsonString(Schema.Array(OwnerlessUpload))
const FILE = "document/ownerless-uploads.json"

/** The longest that a message may be on its way on a bad network, even after the phone has given it up. */
const LONGEST_WAY_MS = 600_000

const uploadsAtom = Atom.make<OwnerlessUploads>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:ownerless-uploads")
)

const inTurn = makeTurns()
let isRead = false

/** Changes the list, and saves it. The stored list is always read first, so that nothing is overwritten. */
const change = (next: (uploads: OwnerlessUploads) => OwnerlessUploads): Promise<void> =>
  inTurn(async () => {
    if (!isRead) {
      // If this file is damaged, some uploads stay on their computer for good. No attachment is lost.
      const stored = Schema.decodeUnknownOption(Stored)(await files.readText(FILE))
      appAtomRegistry.set(
        uploadsAtom,
        Option.getOrElse(stored, () => [])
      )
      isRead = true
    }
    const before = appAtomRegistry.get(uploadsAtom)
    const after = next(before)
    if (after === before) return
    appAtomRegistry.set(uploadsAtom, after)
    await files.write(FILE, Schema.encodeSync(Stored)(after))
  })

/** Adds an upload. If the list already has it with its conversation, that record is kept. */
const withUpload = (uploads: OwnerlessUploads, upload: OwnerlessUpload): OwnerlessUploads => {
  const known = uploads.find((each) => isSameUpload(each, upload))
  if (known?.sentTo !== undefined) return uploads
  return [...uploads.filter((each) => each !== known), upload]
}

/** Call this with uploads that no draft and no message refers to any more. */
export const rememberUploads = (
  attachments: ReadonlyArray<DraftComposerAttachment & Upload>
): Promise<void> => {
  const since = Date.now()
  return change((all) =>
    attachments.reduce(
      (uploads, { sentTo, uploadEnvironmentId, uploadedAttachmentId }) =>
        withUpload(uploads, { uploadEnvironmentId, uploadedAttachmentId, ...(sentTo && { sentTo }), since }),
      all
    )
  )
}

/** To be called when a computer was removed. */
export const forgetUploadsOf = (environmentId: EnvironmentId): Promise<void> =>
  change((all) => all.filter((upload) => upload.uploadEnvironmentId !== environmentId))

/** Whether a conversation shows an attachment, in a message or in the answer to a question. */
const shows =
  (attachmentId: string) =>
  ({ activities, messages }: OrchestrationThread): boolean =>
    messages.some(({ attachments = [] }) => attachments.some(({ id }) => id === attachmentId)) ||
    activities.some(({ payload }) => JSON.stringify(payload)?.includes(attachmentId))

/** Deletes an upload that no conversation shows. Resolves to true once nothing is left to do for it. */
const settle = async (upload: OwnerlessUpload): Promise<boolean> => {
  const { sentTo, since, uploadedAttachmentId: id, uploadEnvironmentId: environmentId } = upload
  // A draft or a message needs it again, and will call `rememberUploads` when it no longer does.
  if (isComposerAttachmentUploadReferenced(upload)) return true
  if (sentTo !== undefined) {
    if (isWaiting(since + LONGEST_WAY_MS, LONGEST_WAY_MS, Date.now())) return false
    const { kind } = await lookInto({ environmentId, threadId: sentTo.threadId }, sentTo.after, shows(id))
    if (kind === "there") return true
    if (kind === "unknown") return false
  }
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))
  try {
    await uploadRoadTo(environmentId, config?.environment.capabilities ?? {}).forget(id)
  } catch (error) {
    if (shouldRetryThreadOutboxDelivery(error)) return false
    if (!isAssetAttachmentNotFoundFailure(error))
      logFailure("[composer-attachments] could not remove pending upload", error)
  }
  return true
}

/** The uploads whose computers can be asked now. */
const answerableAtom = Atom.make((get) =>
  get(uploadsAtom).filter(
    ({ uploadEnvironmentId }) =>
      get(environmentShell.stateValueAtom(uploadEnvironmentId)).status === "live" &&
      get(serverEnvironment.configValueAtom(uploadEnvironmentId)) !== null
  )
).pipe(Atom.withLabel("mobile:ownerless-uploads:answerable"))

/** Has computers delete uploads that no conversation shows, until the returned function is called. */
export const releaseOwnerlessUploads = (): (() => void) => {
  const oneAfterAnother = makeTurns()
  let timer: ReturnType<typeof setTimeout> | undefined
  const settleAll = async () => {
    clearTimeout(timer)
    const settled = new Set<OwnerlessUpload>()
    for (const upload of appAtomRegistry.get(answerableAtom)) if (await settle(upload)) settled.add(upload)
    if (settled.size > 0) await change((all) => all.filter((upload) => !settled.has(upload)))
    if (appAtomRegistry.get(uploadsAtom).length > 0) timer = setTimeout(look, LONGEST_WAY_MS)
  }
  const complain = (error: unknown) => logFailure("[composer-attachments] could not release uploads", error)
  const look = () => void oneAfterAnother(settleAll).catch(complain)
  const end = appAtomRegistry.subscribe(answerableAtom, look)
  change((all) => all).catch(complain)
  return () => {
    end()
    clearTimeout(timer)
  }
}
