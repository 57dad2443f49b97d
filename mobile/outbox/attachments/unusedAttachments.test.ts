import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { composerDrafts } from "../drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraftContent,
  removeComposerDraftAttachment
} from "../drafts/draftOperations"
import { queuedMessage } from "../queue/queue.testing"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import { threadOutboxManager } from "../queue/threadOutboxManager"
import { retainComposerAttachmentFile } from "./attachmentFiles"
import type { DraftComposerAttachment } from "./draftAttachment"
import { releaseUnusedComposerAttachmentFiles, sweepAttachmentFiles } from "./unusedAttachments"

vi.spyOn(console, "warn").mockReturnValue()

const KEY = "office:thread"
const PATH = "document/composer-attachments/a"
const DRAFTS = "document/composer-drafts/drafts.json"
const FILE: DraftComposerAttachment = {
  id: "a",
  type: "file",
  name: "a.pdf",
  mimeType: "application/pdf",
  sizeBytes: 1,
  fileUri: PATH
}

const UPLOADED = {
  ...FILE,
  uploadedAttachmentId: "u",
  uploadEnvironmentId: EnvironmentId.make("office")
}
const ownerless = async () => JSON.parse((await files.readText("document/ownerless-uploads.json")) ?? "[]")

const isThere = async () => (await files.info(PATH)) !== null

beforeEach(async () => {
  await files.write(PATH, "a")
  appendComposerDraftAttachments(KEY, [FILE])
})

it("a file goes with the last that refers to it: a draft, a queued message, what another account has left", async () => {
  const message = queuedMessage("m", { attachments: [FILE] })
  await threadOutboxManager.enqueue(message)
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  const setAside = { drafts: {}, queuedMessages: [message] }
  appAtomRegistry.set(composerDrafts.signedOutAtom, { 沈律师: setAside })
  await releaseUnusedComposerAttachmentFiles([FILE])
  await threadOutboxManager.remove(message)
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(await isThere()).toBe(true)
  appAtomRegistry.set(composerDrafts.signedOutAtom, {})
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(await isThere()).toBe(false)
})

it("a file that is taken back while others are being deleted stays", async () => {
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  const flush = vi.spyOn(threadOutboxManager, "flush").mockImplementationOnce(async () => {
    appendComposerDraftAttachments(KEY, [FILE])
  })
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(flush).toHaveBeenCalled()
  expect(await isThere()).toBe(true)
  removeComposerDraftAttachment(KEY, "a")
})

it.each([
  ["a cleanup", () => releaseUnusedComposerAttachmentFiles([FILE])],
  ["the daily sweep", () => sweepAttachmentFiles(Date.now() + 2 * 86_400_000)]
] as const)(
  "a file that is taken out during %s goes once no draft on the disk names it",
  async (_, cleanUp) => {
    await composerDrafts.flush()
    const { remove } = files
    const draftsAtRemoval: Array<string | null> = []
    const removing = vi.spyOn(files, "remove").mockImplementation(async (path) => {
      if (path === PATH) draftsAtRemoval.push(await files.readText(DRAFTS))
      return remove(path)
    })
    vi.spyOn(threadOutboxManager, "load").mockImplementationOnce(async () => {
      removeComposerDraftAttachment(KEY, "a")
      return true
    })
    await cleanUp()
    await vi.waitFor(async () => expect(await isThere()).toBe(false))
    removing.mockRestore()
    expect(draftsAtRemoval[0]).not.toContain(PATH)
  }
)

it("a file that is shown or sent goes once that has ended", async () => {
  const letGo = [retainComposerAttachmentFile(PATH), retainComposerAttachmentFile(PATH)]
  removeComposerDraftAttachment(KEY, "a")
  await releaseUnusedComposerAttachmentFiles([FILE])
  letGo[0]!()
  letGo[0]!()
  expect(await isThere()).toBe(true)
  letGo[1]!()
  await vi.waitFor(async () => expect(await isThere()).toBe(false))
})

it("a damaged message or draft keeps the files that it names, and all if part of it is missing", async () => {
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  const tomorrow = Date.now() + 2 * 86_400_000
  // As if the app had found damaged files when it started.
  const load = vi.spyOn(threadOutboxManager, "load").mockResolvedValue(false)
  for (const damaged of [
    "document/thread-outbox/m.json",
    "document/composer-drafts/drafts-unreadable-1.json"
  ] as const) {
    for (const text of [`{"attachments":[{"fileUri":"${PATH}"}]}`, `{"attachments":[{"fileUri":"`, "\0\0"]) {
      await files.write(damaged, text)
      await sweepAttachmentFiles(tomorrow)
      expect(await isThere()).toBe(true)
    }
    await files.write(damaged, "{}")
    await sweepAttachmentFiles(tomorrow)
    expect(await isThere()).toBe(false)
    await files.write(PATH, "a")
  }
  await releaseUnusedComposerAttachmentFiles([FILE])
  expect(await isThere()).toBe(false)
  await files.remove("document/composer-drafts")
  load.mockRestore()
})

it("nothing goes while a queued message cannot be opened", async () => {
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  vi.spyOn(threadOutboxManager, "load").mockResolvedValueOnce(false)
  await files.write("document/thread-outbox/m.json", "{")
  const { readText } = files
  const read = vi.spyOn(files, "readText")
  read.mockImplementation((path) =>
    path.endsWith("m.json") ? Promise.reject(new Error("busy")) : readText(path)
  )
  await releaseUnusedComposerAttachmentFiles([FILE])
  read.mockRestore()
  await files.remove("document/thread-outbox")
  expect(await isThere()).toBe(true)
})

it("an upload whose message is delivered while a cleanup waits for the disk stays in its conversation", async () => {
  removeComposerDraftAttachment(KEY, "a")
  const message = queuedMessage("m", { attachments: [UPLOADED] })
  await threadOutboxManager.enqueue(message)
  vi.spyOn(threadOutboxManager, "flush").mockImplementationOnce(async () => {
    await removeThreadOutboxMessage(message, undefined, undefined, { releaseRemoteUploads: false })
  })
  await releaseUnusedComposerAttachmentFiles([UPLOADED])
  expect(await ownerless()).toEqual([])
})

it("an upload has no owner left once its message goes, but for one that was delivered: its conversation shows it", async () => {
  removeComposerDraftAttachment(KEY, "a")
  const remove = async (options?: { readonly releaseRemoteUploads: boolean }) => {
    const message = queuedMessage("m", { attachments: [UPLOADED] })
    await files.write(PATH, "a")
    await threadOutboxManager.enqueue(message)
    await removeThreadOutboxMessage(message, undefined, undefined, options)
    await vi.waitFor(async () => expect(await isThere()).toBe(false))
    await settled()
  }
  await remove({ releaseRemoteUploads: false })
  expect(await ownerless()).toEqual([])
  await remove()
  await expect.poll(ownerless).toMatchObject([{ uploadedAttachmentId: "u", uploadEnvironmentId: "office" }])
})

it("what nobody remembers is swept away a day later", async () => {
  const tomorrow = Date.now() + 2 * 86_400_000
  await sweepAttachmentFiles(tomorrow)
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })
  await sweepAttachmentFiles(Date.now())
  expect(await isThere()).toBe(true)
  await sweepAttachmentFiles(tomorrow)
  expect(await isThere()).toBe(false)
})
