import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { expect, it } from "vitest"
import { moveQuestion } from "../../new-task/flow/moveQuestion"
import { loan, divorce, photograph, key, show, begin, write } from "../../new-task/flow/questionField.testing"
import { startNewTask } from "../../new-task/flow/startNewTask"
import { sendFromField } from "../../quick-chat/composer/questionsOnTheirWay"
import { getComposerDraftSnapshot } from "./composerDrafts"
import { appendComposerDraftAttachments, setComposerDraftText } from "./draftOperations"
import { openQuestion, questionForPhone, showInTab, tabQuestionAtom } from "./openQuestions"
import { beginQuestionIn, questionIn } from "./questions"

it("what is half-written for one client stays with that client when a task begins for another", () => {
  begin(loan)
  write("借条的原件在哪里")
  const first = key()
  begin(divorce)
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "", project: { projectId: "divorce" } })
  expect(getComposerDraftSnapshot(first)).toMatchObject({ project: { projectId: "loan" } })
})

it("a question goes on where it was left, also after another client's and after a new start of the app", () => {
  begin(loan)
  write("借条的原件在哪里")
  const first = key()
  begin(divorce)
  write("抚养费怎么算")
  begin(loan)
  expect(key()).toBe(first)
  begin(divorce)
  expect(getComposerDraftSnapshot(key()).text).toBe("抚养费怎么算")
})

it("a question that is open on two screens stays on the one below, whatever becomes of it above", async () => {
  setComposerDraftText(beginQuestionIn(null), "诉讼费谁来出")
  show(beginQuestionIn(null))
  write("诉讼时效是几年")
  openQuestion(key())
  openQuestion(key())()
  expect(getComposerDraftSnapshot(key()).text).toBe("诉讼时效是几年")
  // What was written in a conversation that a computer deletes does not come into it, either.
  expect(questionForPhone()).not.toBe(key())
  const closeAbove = openQuestion(key())
  moveQuestion(key(), loan)
  write("诉讼时效是几年")
  await startNewTask(key())
  closeAbove()
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "", project: loan })
})

it("all that is half-written for the phone is in the tab, also if the app ended with two screens for it open", () => {
  const [inTab, onOwnScreen] = [beginQuestionIn(null), beginQuestionIn(null)]
  setComposerDraftText(inTab, "这张借条有效吗")
  appendComposerDraftAttachments(inTab, [photograph])
  setComposerDraftText(onOwnScreen, "诉讼费谁来出")
  begin(loan)
  write("借条的原件在哪里")
  showInTab(questionIn(null))
  const inField = getComposerDraftSnapshot(appAtomRegistry.get(tabQuestionAtom)!)
  expect(inField).toMatchObject({ text: "诉讼费谁来出\n\n这张借条有效吗", attachments: [photograph] })
  expect(getComposerDraftSnapshot(key()).text).toBe("借条的原件在哪里")
  appAtomRegistry.set(tabQuestionAtom, null)
})

it("a question that the phone could not take comes back into the tab, and not into what is written about a client by now", async () => {
  begin(null)
  showInTab(beginQuestionIn(null))
  const sending = Promise.withResolvers<boolean>()
  const question = { text: "诉讼时效是几年", attachments: [] }
  const own = { restore: () => undefined, take: () => [] }
  const sent = sendFromField({ draftKey: key(), own }, question, () => sending.promise)
  moveQuestion(key(), loan)
  write("借条的原件在哪里")
  sending.resolve(false)
  await sent
  expect(getComposerDraftSnapshot(key()).text).toBe("借条的原件在哪里")
  const inTab = () => getComposerDraftSnapshot(appAtomRegistry.get(tabQuestionAtom)!).text
  expect(inTab()).toBe("诉讼时效是几年")

  showInTab(beginQuestionIn(null))
  const inConversation = { draftKey: "quick-chat:c", own }
  await sendFromField(inConversation, { ...question, text: "利息从哪天起算" }, async () => false)
  expect(inTab()).toBe("")
})
