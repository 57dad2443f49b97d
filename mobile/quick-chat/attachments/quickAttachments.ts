import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { files } from "../../platform/storage/files"
import { userFacingErrorText } from "../../theme/errorTexts"
import {
  completeQuickAttachment,
  failQuickAttachment,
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

/** The system does not know every kind of file. */
const mimeTypeOf = ({ mimeType, name }: DraftComposerAttachment): string =>
  mimeType === "" || mimeType === UNKNOWN_TYPE
    ? (MIME_TYPES[name.slice(name.lastIndexOf(".") + 1).toLowerCase()] ?? UNKNOWN_TYPE)
    : mimeType

const quickAttachmentOf = (picked: DraftComposerAttachment): QuickAttachment | null => {
  const path = ownedAttachmentPath(picked.fileUri)
  const mimeType = mimeTypeOf(picked)
  return (
    path && {
      id: picked.id,
      kind: mimeType.startsWith("image/") ? "image" : "file",
      name: picked.name,
      mimeType,
      path,
      size: picked.sizeBytes,
      status: "recognizing"
    }
  )
}

const removeFile = ({ path }: QuickAttachment) => void files.remove(path).catch(() => undefined)

/** The attachments of a message that is being written, and what is read in them. Whoever made it ends it. */
export const makeQuickAttachments = (initial: ReadonlyArray<QuickAttachment> = []) => {
  const attachmentsAtom = Atom.make(initial).pipe(Atom.withLabel("quick-chat:attachments"))
  const release = appAtomRegistry.mount(attachmentsAtom)
  const recognising = new Map<string, AbortController>()

  const current = () => appAtomRegistry.get(attachmentsAtom)
  const set = (attachments: ReadonlyArray<QuickAttachment>) =>
    appAtomRegistry.set(attachmentsAtom, attachments)
  /** One that was removed meanwhile stays away. */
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
      change(id, (each) => completeQuickAttachment(each, text))
      removeFile(attachment)
    } catch (error) {
      if (cancelling.signal.aborted) return
      change(id, (each) => failQuickAttachment(each, userFacingErrorText(error, RECOGNITION_FAILED)))
    } finally {
      if (recognising.get(id) === cancelling) recognising.delete(id)
    }
  }

  const drop = (attachment: QuickAttachment) => {
    recognising.get(attachment.id)?.abort()
    removeFile(attachment)
  }
  const clear = () => {
    const dropped = current()
    set([])
    dropped.forEach(drop)
  }

  return {
    attachmentsAtom,

    /** Takes what a picker brought, as far as there is room. Answers with how many found none. */
    add: (picked: ReadonlyArray<DraftComposerAttachment>): number => {
      const arrived = picked.map(quickAttachmentOf).filter((each) => each !== null)
      const taken = arrived.slice(0, Math.max(0, QUICK_ATTACHMENT_MAX_COUNT - current().length))
      arrived.slice(taken.length).forEach(removeFile)
      set([...current(), ...taken])
      for (const attachment of taken) void recognise(attachment)
      return arrived.length - taken.length
    },

    retry: (id: string): void => {
      const failed = current().find((each) => each.id === id && each.status === "failed")
      if (failed !== undefined) void recognise(failed)
    },

    remove: (id: string): void => {
      const removed = current().filter((each) => each.id === id)
      set(current().filter((each) => each.id !== id))
      removed.forEach(drop)
    },

    /** When the message has gone. */
    clear,

    /** When the composer goes. */
    end: (): void => {
      clear()
      release()
    },

    /** Puts back what could not be sent, unless something new is there already. */
    restore: (attachments: ReadonlyArray<QuickAttachment>): void => {
      if (current().length === 0) set(attachments)
    }
  }
}

export type QuickAttachments = ReturnType<typeof makeQuickAttachments>
