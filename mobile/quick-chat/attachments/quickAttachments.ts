import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { entryOf } from "@quarnix/shared/entryOf"
import * as Atom from "effect/reactivity/Atom"
import { retainComposerAttachmentFile, ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { withAttachments } from "../../outbox/drafts/draftChanges"
import { fileExtension } from "../../platform/storage/files/fileExtension"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import {
  completeQuickAttachment,
  failQuickAttachment,
  isRecognisable,
  QUICK_ATTACHMENT_MAX_COUNT,
  type QuickAttachment,
  retryQuickAttachment
} from "./quickAttachment"
import { RECOGNITION_FAILED, recognizeQuickAttachment } from "./recognizeQuickAttachment"

const MIME_TYPES: Readonly<Record<string, string>> = {
  pdf: "application/pdf",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  heic: "image/heic"
}

const UNKNOWN_TYPE = "application/octet-stream"

/** The file's type, or a guess by its name if the system does not know it. */
const mimeTypeOf = ({ mimeType, name }: DraftComposerAttachment): string =>
  mimeType === "" || mimeType === UNKNOWN_TYPE
    ? (entryOf(MIME_TYPES, fileExtension(name)) ?? UNKNOWN_TYPE)
    : mimeType

const quickAttachmentOf = (
  picked: DraftComposerAttachment,
  status: "recognizing" | "unread"
): QuickAttachment | null => {
  const path = ownedAttachmentPath(picked.fileUri)
  const mimeType = mimeTypeOf(picked)
  return (
    path && {
      id: picked.id,
      kind: mimeType.startsWith("image/") ? "image" : "file",
      name: picked.name,
      mimeType,
      path,
      picked,
      size: picked.sizeBytes,
      status
    }
  )
}

const keepInDraft = (
  draftKey: string,
  picked: ReadonlyArray<DraftComposerAttachment>,
  gone: ReadonlySet<string>
) =>
  composerDrafts.change((drafts) =>
    withAttachments(drafts, draftKey, (held) => {
      const added = picked.filter(({ id }) => !held.some((each) => each.id === id))
      const hasGone = held.some(({ id }) => gone.has(id))
      return added.length > 0 || hasGone ? [...held.filter(({ id }) => !gone.has(id)), ...added] : held
    })
  )

/** Deletes the files of attachments that are not wanted any more, once no draft on the disk names them. */
export const removeQuickFiles = (attachments: ReadonlyArray<QuickAttachment>): void =>
  scheduleUnusedComposerAttachmentCleanup(attachments.map(({ picked }) => picked))

/** Attachments that wait in a draft, with their recognised text. It is kept because each recognition is paid for. */
const read = new Map<string, QuickAttachment>()

/**
 * The attachments of the message that is being written in this draft, and what is read in them. They lie in the draft too,
 * which outlives its field and the app: what was photographed here is in no album. The caller has to call `end`.
 */
export const makeQuickAttachments = (draftKey: string) => {
  const attachmentsAtom = Atom.make<ReadonlyArray<QuickAttachment>>([]).pipe(
    Atom.withLabel("quick-chat:attachments")
  )
  const release = appAtomRegistry.mount(attachmentsAtom)
  const recognising = new Map<string, AbortController>()
  const held = new Map<string, () => void>()
  /** True after `end`. A file that takes long to read may still arrive after that. */
  let hasEnded = false

  const current = () => appAtomRegistry.get(attachmentsAtom)
  const freeFile = (id: string) => {
    held.get(id)?.()
    held.delete(id)
  }
  /** Shows these attachments, and holds their files, so that nothing else deletes them. */
  const set = (attachments: ReadonlyArray<QuickAttachment>) => {
    for (const { id, path } of attachments)
      if (!held.has(id)) held.set(id, retainComposerAttachmentFile(path))
    const ids = new Set(attachments.map(({ id }) => id))
    const gone = new Set(current().flatMap(({ id }) => (ids.has(id) ? [] : [id])))
    appAtomRegistry.set(attachmentsAtom, attachments)
    keepInDraft(
      draftKey,
      attachments.map(({ picked }) => picked),
      gone
    )
    for (const id of gone) {
      read.delete(id)
      freeFile(id)
    }
  }
  /** Does nothing if the attachment was removed meanwhile. */
  const change = (id: string, to: (attachment: QuickAttachment) => QuickAttachment) =>
    set(current().map((each) => (each.id === id ? to(each) : each)))

  const recognise = async (attachment: QuickAttachment): Promise<void> => {
    const { id } = attachment
    const cancelling = new AbortController()
    recognising.set(id, cancelling)
    change(id, retryQuickAttachment)
    try {
      const text = await recognizeQuickAttachment(attachment, cancelling.signal)
      if (cancelling.signal.aborted) return
      const completed = completeQuickAttachment(attachment, text)
      read.set(id, completed)
      change(id, () => completed)
    } catch (error) {
      if (cancelling.signal.aborted) return
      change(id, (each) => failQuickAttachment(each, userFacingErrorText(error, RECOGNITION_FAILED)))
    } finally {
      if (recognising.get(id) === cancelling) recognising.delete(id)
    }
  }

  /** Removes attachments from the message. Their files now belong to the caller, who must use or delete them. */
  const take = (taken: ReadonlyArray<QuickAttachment> = current()): ReadonlyArray<QuickAttachment> => {
    const ids = new Set(taken.map(({ id }) => id))
    for (const id of ids) recognising.get(id)?.abort()
    set(current().filter(({ id }) => !ids.has(id)))
    return taken
  }

  const newOnes = (
    picked: ReadonlyArray<DraftComposerAttachment>,
    status: "recognizing" | "unread"
  ): ReadonlyArray<QuickAttachment> => {
    const ids = new Set(current().map(({ id }) => id))
    return picked.flatMap((each) =>
      ids.has(each.id) ? [] : (read.get(each.id) ?? quickAttachmentOf(each, status) ?? [])
    )
  }

  /** Adds attachments while there is room, and returns the others. */
  const admit = (arrived: ReadonlyArray<QuickAttachment>): ReadonlyArray<QuickAttachment> => {
    if (hasEnded) {
      // The attachment waits in the draft. If the field is open again by now, it takes the attachment from there.
      const picked = arrived.map((each) => each.picked)
      keepInDraft(draftKey, picked, new Set())
      return []
    }
    const room = Math.max(0, QUICK_ATTACHMENT_MAX_COUNT - current().length)
    const added = arrived.slice(0, room)
    if (added.length > 0) set([...current(), ...added])
    // A file that the service does not take is not sent there, and says so at once.
    for (const attachment of added)
      if (attachment.status === "recognizing" || !isRecognisable(attachment.picked))
        void recognise(attachment)
    return arrived.slice(room)
  }

  return {
    attachmentsAtom,
    take,

    /** Adds what was picked for the phone, has it read at once, and returns how many files had no room. */
    add: (picked: ReadonlyArray<DraftComposerAttachment>): number => {
      const left = admit(newOnes(picked, "recognizing"))
      removeQuickFiles(left)
      return left.length
    },

    /**
     * Shows what waits in the draft. What finds no room goes on waiting there: it may be in no album. The service is not given any of
     * it before the question is sent: it may have been chosen for the lawyer's own computer.
     */
    takeFromDraft: (): void => void admit(newOnes(getComposerDraftSnapshot(draftKey).attachments, "unread")),

    retry: (id: string): void => {
      const failed = current().find((each) => each.id === id && each.status === "failed")
      if (failed !== undefined) void recognise(failed)
    },

    /**
     * Recognises what was left until the question is sent, and resolves to all attachments. Null if others were added, some removed or
     * one tried again meanwhile, or if the field is gone.
     */
    readForSending: async (): Promise<ReadonlyArray<QuickAttachment> | null> => {
      const before = current()
      await Promise.all(before.filter(({ status }) => status === "unread").map(recognise))
      const now = current()
      const areSame =
        now.length === before.length &&
        now.every(({ id, status }, index) => id === before[index]!.id && status !== "recognizing")
      return areSame && !hasEnded ? now : null
    },

    remove: (id: string): void => removeQuickFiles(take(current().filter((each) => each.id === id))),

    /** Call this when the attachments are no longer shown. They stay in the draft. */
    end: (): void => {
      hasEnded = true
      for (const cancelling of recognising.values()) cancelling.abort()
      for (const letGo of held.values()) letGo()
      held.clear()
      release()
    },

    /** Puts back what could not be sent, beside what is new there. */
    restore: (attachments: ReadonlyArray<QuickAttachment>): void => {
      for (const each of attachments) read.set(each.id, each)
      const left = admit(attachments).map(({ picked }) => picked)
      keepInDraft(draftKey, left, new Set())
    }
  }
}

export type QuickAttachments = ReturnType<typeof makeQuickAttachments>

/** The attachments of the field with this draft, for as long as the field or its screen is shown. */
export const quickAttachmentsAtom = Atom.family((draftKey: string) =>
  Atom.make((get) => {
    const own = makeQuickAttachments(draftKey)
    get.addFinalizer(own.end)
    return own
  }).pipe(Atom.setIdleTTL(0), Atom.withLabel(`quick-chat:attachments-of:${draftKey}`))
)
