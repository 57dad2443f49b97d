import { settled } from "@quarnix/shared/settled.testing"
import { afterEach, expect, it, vi } from "vitest"
import { moveAppTo } from "../../platform/device/appState.testing"
import { files } from "../../platform/storage/files/files"
import { composerDrafts, keepDrafts } from "../drafts/composerDrafts"
import { clearComposerDraftContent, setComposerDraftText } from "../drafts/draftOperations"
import { queuedMessage } from "../queue/queue.testing"
import { removeThreadOutboxMessage } from "../queue/removeQueuedMessages"
import { threadOutboxManager } from "../queue/threadOutboxManager"

const KEY = "office:thread"
const DRAFTS = "document/composer-drafts/drafts.json"

afterEach(() => vi.restoreAllMocks())

it("what was typed last is on the disk when the app is put aside, where the system may end it", async () => {
  const stop = keepDrafts()
  await composerDrafts.ensureLoaded()
  vi.useFakeTimers()
  setComposerDraftText(KEY, "开庭前")
  moveAppTo("background")
  vi.useRealTimers()
  await settled()
  expect(await files.readText(DRAFTS)).toContain("开庭前")
  stop()
})

it("a message that has arrived leaves the queue only once its field is empty on the disk", async () => {
  setComposerDraftText(KEY, "请核对")
  await composerDrafts.flush()
  const message = { ...queuedMessage("m", { text: "请核对" }), sentFrom: composerDrafts.sentFrom(KEY) }
  await threadOutboxManager.enqueue(message)
  clearComposerDraftContent(KEY, { deferAttachmentCleanup: true })

  const { remove, write } = files
  let beginRemoval = () => {}
  const removal = new Promise<void>((resolve) => (beginRemoval = resolve))
  const textsAtRemoval: Array<string | null> = []
  vi.spyOn(files, "remove").mockImplementation(async (path) => {
    textsAtRemoval.push(await files.readText(DRAFTS))
    beginRemoval()
    return remove(path)
  })
  // A disk that is slower than whatever does not wait for it.
  vi.spyOn(files, "write").mockImplementation(async (path, content) => {
    if (path === DRAFTS) await Promise.race([removal, settled()])
    return write(path, content)
  })
  await removeThreadOutboxMessage(message)
  expect(textsAtRemoval).toHaveLength(1)
  expect(textsAtRemoval[0]).not.toContain("请核对")
})
