/** What is asked when somebody sends nothing but files. */
export const ATTACHMENT_ONLY_MESSAGE_TEXT = "请帮我看看这份材料"

export const resolveAttachmentOnlyText = (text: string, attachmentCount: number): string =>
  text.trim() || (attachmentCount === 0 ? "" : ATTACHMENT_ONLY_MESSAGE_TEXT)

export const hasSendableContent = (text: string, attachmentCount: number): boolean =>
  text.trim() !== "" || attachmentCount > 0

/** In the field it would look as if the user had typed it. */
export const stripAttachmentOnlyText = (text: string, attachmentCount: number): string =>
  attachmentCount > 0 && text.trim() === ATTACHMENT_ONLY_MESSAGE_TEXT ? "" : text
