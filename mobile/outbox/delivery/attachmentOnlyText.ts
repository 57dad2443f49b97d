/** Sent as the text of a message that consists of files only. */
export const ATTACHMENT_ONLY_MESSAGE_TEXT = "请帮我看看这份材料"

/** Removes the blanks around a text, but not the full-width ones that indent its first paragraph like the others. */
export const withoutBlankEnds = (text: string): string => text.trimEnd().replace(/^[ \t\r\n]+/, "")

export const resolveAttachmentOnlyText = (text: string, attachmentCount: number): string =>
  withoutBlankEnds(text) || (attachmentCount === 0 ? "" : ATTACHMENT_ONLY_MESSAGE_TEXT)

export const hasSendableContent = (text: string, attachmentCount: number): boolean =>
  text.trim() !== "" || attachmentCount > 0

/**
 * Removes the text that was added to a message with files only, because the user never typed it. For a message that goes back
 * into its field.
 */
export const stripAttachmentOnlyText = (text: string, attachmentCount: number): string =>
  attachmentCount > 0 && text.trim() === ATTACHMENT_ONLY_MESSAGE_TEXT ? "" : text
