import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { beforeEach, expect, it, onTestFinished, vi } from "vitest"
import { moveQuestion } from "../../new-task/flow/moveQuestion"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraft,
  clearComposerDraftContent,
  setComposerDraftText
} from "../../outbox/drafts/draftOperations"
import { openQuestion } from "../../outbox/drafts/openQuestions"
import { beginQuestionIn } from "../../outbox/drafts/questions"
import { unfinishedWork } from "../../platform/device/unfinishedWork"
import { hostTopToasts } from "../../theme/overlays/topToast"
import { giveUpPicking, isPickingFor, pasteInto, pickInto } from "./pickInto"

const receipt = { id: "r", type: "file", name: "借条.pdf", mimeType: "", sizeBytes: 1, fileUri: "" } as const
const caseOf = (projectId: string) => ({
  environmentId: EnvironmentId.make("office"),
  projectId: ProjectId.make(projectId)
})

beforeEach(() => composerDrafts.change(() => ({})))

/** Chooses a file that is read only while `meanwhile` happens. */
const pickSlowly = async (key: string, meanwhile: () => void) => {
  const read = Promise.withResolvers<PickedAttachments>()
  const picking = pickInto(
    key,
    attachmentRoom(null, 0),
    () => read.promise,
    (picked) => appendComposerDraftAttachments(key, picked)
  )
  meanwhile()
  // A new version of the app waits for the file.
  expect(unfinishedWork()).toEqual(["正在读取的附件"])
  read.resolve({ attachments: [receipt], error: null })
  await picking
  expect(unfinishedWork()).toEqual([])
}

it("a file that is read slowly goes along when its question is moved to another case, also if nothing was written yet", async () => {
  const key = beginQuestionIn(caseOf("loan"), "关于《起诉状》，")
  await pickSlowly(key, () => moveQuestion(key, caseOf("divorce")))
  openQuestion(key)()
  expect(getComposerDraftSnapshot(key)).toMatchObject({ text: "关于《起诉状》，", attachments: [receipt] })
})

it("while a file is read, no other can be chosen for its question, and the lawyer is told", async () => {
  const [key, told] = [beginQuestionIn(caseOf("loan")), Array<string | null>()]
  onTestFinished(hostTopToasts((text) => void told.push(text)))
  const openPicker = vi.fn<() => Promise<PickedAttachments>>()
  await pickSlowly(key, () => void pickInto(key, attachmentRoom(null, 0), openPicker, () => 0))
  expect(openPicker).not.toHaveBeenCalled()
  expect(told).toEqual(["前面选的附件还没读完，请稍后再添加"])
})

const ASKED = "这张借条有效吗"

it.each<[string, (key: string) => void, expected?: ReadonlyArray<string>]>([
  [
    "stays with its client when another question is begun there and goes to another case",
    () => moveQuestion(beginQuestionIn(caseOf("loan"), ASKED), caseOf("divorce"))
  ],
  [
    "goes where its question is saved when a conversation is deleted",
    (key) => composerDrafts.move(key, "quick-chat:home")
  ],
  [
    "does not come into the next question that is written in the field of one that was deleted",
    (key) => {
      clearComposerDraft(key)
      setComposerDraftText(key, "抚养费怎么算")
    },
    []
  ],
  [
    "is not kept when its task is deleted from the list of those not yet sent",
    (key) => clearComposerDraftContent(key, { isDiscarded: true }),
    []
  ]
])("a file that is read slowly %s", async (_, meanwhile, expected = [`${ASKED}，被告说已还`]) => {
  const key = beginQuestionIn(caseOf("loan"), ASKED)
  setComposerDraftText(key, `${ASKED}，被告说已还`)
  await pickSlowly(key, () => meanwhile(key))
  const having = Object.values(appAtomRegistry.get(composerDraftsAtom)).filter(({ attachments }) =>
    attachments.some(({ id }) => id === receipt.id)
  )
  expect(having.map(({ text }) => text)).toEqual(expected)
})

it("pictures that are pasted while a file is read come behind it in their order, also where their question has moved", async () => {
  const [key, reading] = [beginQuestionIn(caseOf("loan")), Promise.withResolvers<PickedAttachments>()]
  const add = (picked: PickedAttachments["attachments"]) => appendComposerDraftAttachments(key, picked)
  const take = (into: typeof pickInto, id: string, read?: Promise<unknown>) =>
    into(
      key,
      attachmentRoom(null, 0),
      async () => {
        await read
        return { attachments: [{ ...receipt, id }], error: null }
      },
      add
    )
  const soon = new Promise((resolve) => setTimeout(resolve, 5))
  const all = [take(pickInto, "file", reading.promise), take(pasteInto, "1", soon), take(pasteInto, "2")]
  composerDrafts.move(key, "new-task:moved")
  reading.resolve({ attachments: [], error: null })
  await Promise.all(all)
  const { attachments } = getComposerDraftSnapshot("new-task:moved")
  expect(attachments.map(({ id }) => id)).toEqual(["file", "1", "2"])
})

it("a question with two files that are read slowly waits for both where it has moved, and the next one there for none", async () => {
  const [phone, loan] = [beginQuestionIn(caseOf("phone")), beginQuestionIn(caseOf("loan"))]
  const addTo = (key: string) => (picked: PickedAttachments["attachments"]) =>
    appendComposerDraftAttachments(key, picked)
  const choose = (key: string) => {
    const read = Promise.withResolvers<PickedAttachments>()
    const end = pickInto(key, attachmentRoom(null, 0), () => read.promise, addTo(key))
    const finish = (id: string) => {
      read.resolve({ attachments: [{ ...receipt, id }], error: null })
      return end
    }
    return finish
  }
  const [finishFirst, finishSecond] = [choose(phone), choose(loan)]
  composerDrafts.move(phone, loan)
  await expect.poll(() => isPickingFor(phone)).toBe(false)
  giveUpPicking(phone)
  await finishSecond("second")
  await expect.poll(() => isPickingFor(loan)).toBe(true)

  // Back, and there again.
  composerDrafts.move(loan, phone)
  composerDrafts.move(phone, loan)
  await expect.poll(() => [phone, loan].map(isPickingFor)).toEqual([false, true])
  await finishFirst("first")
  await expect.poll(() => isPickingFor(loan)).toBe(false)
  expect(getComposerDraftSnapshot(phone).attachments).toEqual([])
  expect(getComposerDraftSnapshot(loan).attachments.map(({ id }) => id)).toEqual(["second", "first"])
})
