import { QUICK_OCR_TEXT_MAX_LENGTH, type QuickTurnAttachment } from "@quarnix/contracts/ai/quickConversation"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import type { AttachmentRoom } from "../../outbox/attachments/pickAttachments"
import { fileExtension } from "../../platform/storage/files/fileExtension"
import type { FilePath } from "../../platform/storage/files/filePath"

// No file ever goes to a model: the text in it is recognised first, and only the text goes along.

export const QUICK_ATTACHMENT_MAX_COUNT = 5
export const QUICK_ATTACHMENT_MAX_BYTES = 20 * 1024 * 1024

const RECOGNISED_KINDS = ["pdf", "png", "jpg", "jpeg", "gif", "webp", "heic"]

/** What the pickers may add to a message that has this many attachments already. */
export const quickAttachmentRoom = (existingCount: number): AttachmentRoom => ({
  existingCount,
  maxCount: QUICK_ATTACHMENT_MAX_COUNT,
  maxImageBytes: QUICK_ATTACHMENT_MAX_BYTES,
  maxFileBytes: QUICK_ATTACHMENT_MAX_BYTES,
  acceptedExtensions: RECOGNISED_KINDS,
  reader: "文字识别"
})

export interface QuickAttachment {
  readonly id: string
  readonly kind: QuickTurnAttachment["kind"]
  readonly name: string
  readonly mimeType: string
  /**
   * The app's own copy. It is kept until the question is sent: if the lawyer moves the question to a case, the agent there reads
   * the file itself.
   */
  readonly path: FilePath
  /** The attachment as the picker returned it. Drafts keep it in this form. */
  readonly picked: DraftComposerAttachment
  readonly size: number
  /** "unread": the file is recognised once the question is sent. */
  readonly status: "unread" | "recognizing" | "done" | "empty" | "failed"
  /** The recognised text. Only set if the status is "done". */
  readonly ocrText?: string
  /** A sentence for the user, where it failed. */
  readonly error?: string
}

export const isOfRecognisedKind = (name: string): boolean => RECOGNISED_KINDS.includes(fileExtension(name))

/** Whether text can be recognised in a file, which may also have been picked for a question to a computer. */
export const isRecognisable = ({ name, sizeBytes }: DraftComposerAttachment): boolean =>
  sizeBytes <= QUICK_ATTACHMENT_MAX_BYTES && isOfRecognisedKind(name)

/** Ends a recognised text that was cut. */
export const OCR_CUT_MARK = "…（已截断）"

/** `kept`: how much of a text that is too long stays before the mark. */
export const truncateQuickOcrText = (
  text: string,
  kept = QUICK_OCR_TEXT_MAX_LENGTH - OCR_CUT_MARK.length
): string => {
  const characters = Array.from(text)
  return characters.length <= QUICK_OCR_TEXT_MAX_LENGTH
    ? text
    : characters.slice(0, kept).join("") + OCR_CUT_MARK
}

const inStatus = (
  { error: _, ocrText: __, ...attachment }: QuickAttachment,
  outcome: Pick<QuickAttachment, "error" | "ocrText" | "status">
): QuickAttachment => ({ ...attachment, ...outcome })

export const completeQuickAttachment = (attachment: QuickAttachment, text: string): QuickAttachment =>
  inStatus(
    attachment,
    text.trim() === "" ? { status: "empty" } : { status: "done", ocrText: truncateQuickOcrText(text) }
  )

export const failQuickAttachment = (attachment: QuickAttachment, error: string): QuickAttachment =>
  inStatus(attachment, { status: "failed", error })

export const retryQuickAttachment = (attachment: QuickAttachment): QuickAttachment =>
  inStatus(attachment, { status: "recognizing" })

export const recognisedText = (ocrText: string | undefined): string => {
  if (ocrText === undefined) return "没有识别出文字"
  const isCut = ocrText.endsWith(OCR_CUT_MARK)
  const { length } = Array.from(isCut ? ocrText.slice(0, -OCR_CUT_MARK.length) : ocrText)
  return isCut ? `太长，只读了前 ${length} 字` : `已识别 ${length} 字`
}

export const quickAttachmentStatusText = ({ ocrText, status }: QuickAttachment): string => {
  if (status === "unread") return "发送时识别"
  if (status === "recognizing") return "识别中…"
  return status === "failed" ? "识别失败 · 重试" : recognisedText(ocrText)
}

/** What a turn takes along: all attachments whose recognition is over, also those without any text. */
export const quickAttachmentsToTurnAttachments = (
  attachments: ReadonlyArray<QuickAttachment>
): ReadonlyArray<QuickTurnAttachment> =>
  attachments.flatMap(({ kind, name, ocrText, status }) =>
    status === "done" || status === "empty" ? [{ kind, name, ...(ocrText !== undefined && { ocrText }) }] : []
  )
