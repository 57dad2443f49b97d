import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { settled } from "@quarnix/shared/settled.testing"
import { expect, it, vi } from "vitest"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { mergeComposerDraftContent } from "../../outbox/drafts/draftChanges"
import { updateComposerDraftSettings } from "../../outbox/drafts/draftOperations"
import { openQuestion, showInTab, tabQuestionAtom } from "../../outbox/drafts/openQuestions"
import { beginQuestionIn } from "../../outbox/drafts/questions"
import { threadOutboxManager } from "../../outbox/queue/threadOutboxManager"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { loan, divorce, deleted, queue, key, show, begin, write, photograph } from "./questionField.testing"
import { startNewTask } from "./startNewTask"

it("a question whose case is gone belongs to none, and never to another client's", async () => {
  begin(deleted)
  write("准备开庭")
  await startNewTask(key())
  expect(queue()).toMatchObject([{ text: "准备开庭", creation: { projectId: "veskora-workbench" } }])
})

it("a task with more files than a message may have is not sent, and stays in its field", async () => {
  begin(loan)
  write("核对这些借条")
  const photographs = Array.from({ length: 9 }, (_, index) => ({ ...photograph, id: `${index}` }))
  composerDrafts.change((drafts) =>
    mergeComposerDraftContent(drafts, key(), { text: "", attachments: photographs })
  )
  expect(await startNewTask(key())).toBeNull()
  expect([queue(), shownAlerts.length]).toEqual([[], 1])
  expect(getComposerDraftSnapshot(key()).attachments).toHaveLength(9)
})

it("two presses start one task, and leave an empty field", async () => {
  begin(loan)
  write("起草起诉状")
  await Promise.all([startNewTask(key()), startNewTask(key())])
  expect(queue()).toHaveLength(1)
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "", attachments: [] })
})

it("what was chosen for one task counts for no other, and nothing of it is left", async () => {
  begin(loan)
  write("起草起诉状")
  updateComposerDraftSettings(key(), { runtimeMode: "approval-required", interactionMode: "plan" })
  await startNewTask(key())
  expect(queue()).toMatchObject([{ runtimeMode: "approval-required" }])
  openQuestion(key())()
  expect(appAtomRegistry.get(composerDraftsAtom)).toEqual({})
})

it("a task that cannot be saved is back in its field with all that was chosen", async () => {
  begin(loan)
  write("起草起诉状")
  const before = getComposerDraftSnapshot(key())
  vi.spyOn(threadOutboxManager, "enqueue").mockRejectedValueOnce(new Error("disk is full"))
  expect(await startNewTask(key())).toBeNull()
  expect(getComposerDraftSnapshot(key())).toEqual(before)
  expect(shownAlerts).toContainEqual(["无法排队任务", "任务无法保存。"])
})

it("a task that cannot be saved stays with its client, also where the next one is written already", async () => {
  begin(loan)
  write("借条的原件在哪里")
  const saving = Promise.withResolvers<never>()
  vi.spyOn(threadOutboxManager, "enqueue").mockReturnValueOnce(saving.promise)
  const starting = startNewTask(key())
  begin(divorce)
  write("抚养费怎么算")
  saving.reject(new Error("disk is full"))
  await starting
  expect(getComposerDraftSnapshot(key()).text).toBe("抚养费怎么算")
  begin(loan)
  expect(getComposerDraftSnapshot(key()).text).toBe("借条的原件在哪里")
})

it("a task that cannot be saved is in the tab if the lawyer has left the screen where she sent it", async () => {
  showInTab(beginQuestionIn(loan))
  show(beginQuestionIn(loan))
  const close = openQuestion(key())
  write("借条的原件在哪里")
  const saving = Promise.withResolvers<never>()
  vi.spyOn(threadOutboxManager, "enqueue").mockReturnValueOnce(saving.promise)
  const starting = startNewTask(key())
  close()
  saving.reject(new Error("disk is full"))
  await starting
  const inTab = getComposerDraftSnapshot(appAtomRegistry.get(tabQuestionAtom)!)
  expect(inTab).toMatchObject({ text: "借条的原件在哪里", project: loan })
  appAtomRegistry.set(tabQuestionAtom, null)
})

it("a question of the tab waits for its case while only an old list lacks that, and is not asked outside of it", async () => {
  office.lose()
  await settled()
  begin(deleted)
  showInTab(key())
  write("准备开庭")
  expect(await startNewTask(key())).toBeNull()
  expect(queue()).toEqual([])
})
