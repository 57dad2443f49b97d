import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files"
import { composerDrafts } from "../drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraftContent,
  removeComposerDraftAttachment
} from "../drafts/draftOperations"
import { queuedMessage } from "../queue/queue.testing"
import { threadOutbox } from "../queue/threadOutbox"
import { holdAttachmentFile } from "./attachmentFiles"
import type { DraftComposerAttachment } from "./draftAttachment"
import { releaseUnusedComposerAttachmentFiles } from "./unusedAttachments"

vi.mock("../../platform/screen/alerts", () => ({}))
vi.mock("../../connection/runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(Layer.empty)
}))
vi.spyOn(console, "warn").mockReturnValue()

const KEY = "office:thread"
const PATH = "document/composer-attachments/a"
const FILE: DraftComposerAttachment = {
  id: "a",
  type: "file",
  name: "a.pdf",
  mimeType: "application/pdf",
  sizeBytes: 1,
  fileUri: PATH
}

const isThere = async () => (await files.info(PATH)) !== null

beforeEach(async () => {
  await files.write(PATH, "a")
  appendComposerDraftAttachments(KEY, [FILE])
})

it("a file goes with the last that refers to it: a draft, a queued message, what another account has left", async () => {
  const message = queuedMessage("m", { attachments: [FILE] })
  await threadOutbox.enqueue(message)
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  const setAside = { drafts: {}, queuedMessages: [message] }
  appAtomRegistry.set(composerDrafts.signedOutAtom, { 沈律师: setAside })
  await releaseUnusedComposerAttachmentFiles([FILE])
  await threadOutbox.remove(message)
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(await isThere()).toBe(true)
  appAtomRegistry.set(composerDrafts.signedOutAtom, {})
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(await isThere()).toBe(false)
})

it("a file that is taken back while others are being deleted stays", async () => {
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  const flush = vi.spyOn(threadOutbox, "flush").mockImplementationOnce(async () => {
    appendComposerDraftAttachments(KEY, [FILE])
  })
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(flush).toHaveBeenCalled()
  expect(await isThere()).toBe(true)
  removeComposerDraftAttachment(KEY, "a")
})

it("a file that is shown or sent goes once that has ended", async () => {
  const letGo = [holdAttachmentFile(PATH), holdAttachmentFile(PATH)]
  removeComposerDraftAttachment(KEY, "a")
  await releaseUnusedComposerAttachmentFiles([FILE])
  letGo[0]!()
  letGo[0]!()
  expect(await isThere()).toBe(true)
  letGo[1]!()
  await vi.waitFor(async () => expect(await isThere()).toBe(false))
})

it("nothing goes while a queued message cannot be read", async () => {
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  vi.spyOn(threadOutbox, "load").mockResolvedValueOnce(false)
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(await isThere()).toBe(true)
})
