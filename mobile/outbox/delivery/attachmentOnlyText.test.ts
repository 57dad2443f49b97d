import { expect, it } from "vitest"
import { ATTACHMENT_ONLY_MESSAGE_TEXT, resolveAttachmentOnlyText } from "./attachmentOnlyText"

it.each([
  ["\n　　原告张三，\n　　住址同上。 \n", 0, "　　原告张三，\n　　住址同上。"],
  [" \n　", 0, ""],
  ["　", 1, ATTACHMENT_ONLY_MESSAGE_TEXT]
])("%j with %i files is sent as %j", (written, files, sent) => {
  expect(resolveAttachmentOnlyText(written, files)).toBe(sent)
})
