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

// What a computer holds of an attachment that stands in no field and no queue any more. If it went out before, it may be
// shown in a conversation all the same: it is remembered here until the computer has said so, and only then deleted there.

const OwnerlessUpload = Schema.Struct({
  uploadEnvironmentId: EnvironmentId,
  uploadedAttachmentId: Schema.String,
  /** Absent for one that never went out. */
  sentTo: Schema.optionalKey(SentTo),
  /** When its last owner went. */
  since: Schema.Number
})
type OwnerlessUpload = typeof OwnerlessUpload.Type
type OwnerlessUploads = ReadonlyArray<OwnerlessUpload>

const Stored = Schema.fromJsonString(Schema.Array(OwnerlessUpload))
const FILE = "document/ownerless-uploads.json"

/** So long a message may be on its way on a bad network, also after the phone has given it up. */
const LONGEST_WAY_MS = 600_000

const uploadsAtom = Atom.make<OwnerlessUploads>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:ownerless-uploads")
)

const inTurn = makeTurns()
let isRead = false

/** Nothing is written before all has been read. */
const change = (next: (uploads: OwnerlessUploads) => OwnerlessUploads): Promise<void> =>
  inTurn(async () => {
    if (!isRead) {
      // A damaged file costs a computer some room, and nobody a file.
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

/** Of two records of one upload, that counts which knows where it went. */
const withUpload = (uploads: OwnerlessUploads, upload: OwnerlessUpload): OwnerlessUploads => {
  const known = uploads.find((each) => isSameUpload(each, upload))
  if (known?.sentTo !== undefined) return uploads
  return [...uploads.filter((each) => each !== known), upload]
}

/** To be told of uploads whose last owner is gone. */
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

/** For a computer that was removed. */
export const forgetUploadsOf = (environmentId: EnvironmentId): Promise<void> =>
  change((all) => all.filter((upload) => upload.uploadEnvironmentId !== environmentId))

/** With a message, or with the answer to a question. */
const shows =
  (attachmentId: string) =>
  ({ activities, messages }: OrchestrationThread): boolean =>
    messages.some(({ attachments = [] }) => attachments.some(({ id }) => id === attachmentId)) ||
    activities.some(({ payload }) => JSON.stringify(payload)?.includes(attachmentId))

/** Whether nothing is left to be done about it. */
const settle = async (upload: OwnerlessUpload): Promise<boolean> => {
  const { sentTo, since, uploadedAttachmentId: id, uploadEnvironmentId: environmentId } = upload
  // Whoever has it now tells of it again.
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

/** Those of computers that can say what they have. */
const answerableAtom = Atom.make((get) =>
  get(uploadsAtom).filter(
    ({ uploadEnvironmentId }) =>
      get(environmentShell.stateValueAtom(uploadEnvironmentId)).status === "live" &&
      get(serverEnvironment.configValueAtom(uploadEnvironmentId)) !== null
  )
).pipe(Atom.withLabel("mobile:ownerless-uploads:answerable"))

/** Has computers delete what no conversation shows, for as long as the app runs. The result ends that. */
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
