import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import type { DraftComposerAttachment } from "./draftAttachment"
import { composerAttachmentUploadKey } from "./uploadQueue"
import { canUploadComposerAttachment, composerAttachmentUploadBlockReason } from "./uploadRules"

const office = EnvironmentId.make("office")
const scan = { id: "1", type: "image", name: "案卷.png", sizeBytes: 9 } as DraftComposerAttachment

it.each([
  ["before its upload has begun", true, undefined, "附件还在上传"],
  ["after it has failed", true, "failed", "请重试或移除失败的附件"],
  ["no longer than until it is there", true, "ready", null],
  ["not for a computer that is away, which gets it later", false, "uploading", null]
])("a message waits for its file %s", (_, connected, status, reason) => {
  const states = new Map(
    status === undefined ? [] : [[composerAttachmentUploadKey(office, scan.id), { status }]]
  )
  const asked = { connected, attachments: [scan], capabilities: { attachmentUploads: true }, states }
  expect(composerAttachmentUploadBlockReason({ ...asked, environmentId: office } as never)).toBe(reason)
})

const inPieces = { veskoraAttachmentTransfer: { maxUploadBytes: 9, acceptedExtensions: [".png"] } }

it.each([
  ["a picture", { attachmentUploads: true }, scan, true],
  ["a picture, by a computer that takes none", {}, scan, false],
  [
    "a document, by one that takes only pictures",
    { attachmentUploads: true },
    { ...scan, type: "file" },
    false
  ],
  [
    "a document of the largest size",
    { fileAttachments: { maxUploadBytes: 9 } },
    { ...scan, type: "file" },
    true
  ],
  ["a larger one", { fileAttachments: { maxUploadBytes: 8 } }, { ...scan, type: "file" }, false],
  ["in pieces, whatever fits", inPieces, scan, true],
  ["in pieces, what is too large", inPieces, { ...scan, sizeBytes: 10 }, false],
  ["in pieces, what the computer cannot read", inPieces, { ...scan, name: "案卷.rar" }, false]
])("is taken before its message: %s", (_, capabilities, attachment, isTaken) => {
  expect(canUploadComposerAttachment(attachment as DraftComposerAttachment, capabilities as never)).toBe(
    isTaken
  )
})
