import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { beforeEach, expect, it, onTestFinished, vi } from "vitest"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { withDraft, withPrefill, withReplacedBack } from "../../outbox/drafts/draftChanges"
import {
  appendComposerDraftAttachments,
  clearComposerDraft,
  clearComposerDraftContent,
  createNewTaskDraft,
  retargetNewTaskDraft,
  setComposerDraftText
} from "../../outbox/drafts/draftOperations"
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
const beginAbout = (key: string, text: string) =>
  composerDrafts.change((drafts) => withPrefill(drafts, key, text))

it("a file that is read slowly stays with its question when another screen begins one in the same field", async () => {
  const key = createNewTaskDraft(caseOf("loan"))
  setComposerDraftText(key, "这张借条有效吗")
  await pickSlowly(key, () => beginAbout(key, "关于《起诉状》，"))
  expect(getComposerDraftSnapshot(key)).toMatchObject({ text: "关于《起诉状》，", attachments: [] })
  composerDrafts.change((drafts) => withDraft(drafts, key, withReplacedBack(drafts[key]!)))
  expect(getComposerDraftSnapshot(key)).toMatchObject({ text: "这张借条有效吗", attachments: [receipt] })
})

it("a file that is read slowly stays with its question when that is put aside for one that begins in the same way", async () => {
  const key = createNewTaskDraft(caseOf("loan"))
  beginAbout(key, "")
  setComposerDraftText(key, "抚养费怎么算")
  await pickSlowly(key, () => beginAbout(key, ""))
  expect(getComposerDraftSnapshot(key)).toMatchObject({ text: "", attachments: [] })
  composerDrafts.change((drafts) => withDraft(drafts, key, withReplacedBack(drafts[key]!)))
  expect(getComposerDraftSnapshot(key)).toMatchObject({ text: "抚养费怎么算", attachments: [receipt] })
})

it("a file that is read slowly goes along when its question is moved to another case", async () => {
  const key = createNewTaskDraft(caseOf("loan"))
  setComposerDraftText(key, "底线是18万元")
  beginAbout(key, "关于《起诉状》，")
  await pickSlowly(key, () => retargetNewTaskDraft(key, caseOf("divorce")))
  expect(getComposerDraftSnapshot(key)).toMatchObject({ text: "关于《起诉状》，", attachments: [receipt] })
})

it("while a file is read, no other can be chosen for its question, and the lawyer is told", async () => {
  const [key, told] = [createNewTaskDraft(caseOf("loan")), Array<string | null>()]
  onTestFinished(hostTopToasts((text) => void told.push(text)))
  const openPicker = vi.fn<() => Promise<PickedAttachments>>()
  await pickSlowly(key, () => void pickInto(key, attachmentRoom(null, 0), openPicker, () => 0))
  expect(openPicker).not.toHaveBeenCalled()
  expect(told).toEqual(["前面选的附件还没读完，请稍后再添加"])
})

const ASKED = "这张借条有效吗"

it.each<[string, (key: string) => void, expected?: ReadonlyArray<string>]>([
  [
    "stays with its client when the question that was begun in its place goes to another case",
    (key) => {
      beginAbout(key, "关于《起诉状》，")
      retargetNewTaskDraft(key, caseOf("divorce"))
    }
  ],
  [
    "does not come into a later question that begins in the same words",
    (key) => {
      beginAbout(key, ASKED)
      composerDrafts.change((drafts) => withDraft(drafts, key, withReplacedBack(drafts[key]!)))
      beginAbout(key, ASKED)
    }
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
    (key) => clearComposerDraftContent(key, { clearWorkspaceSelection: true }),
    []
  ]
])("a file that is read slowly %s", async (_, meanwhile, expected = [`${ASKED}，被告说已还`]) => {
  const key = createNewTaskDraft(caseOf("loan"))
  beginAbout(key, ASKED)
  setComposerDraftText(key, `${ASKED}，被告说已还`)
  await pickSlowly(key, () => meanwhile(key))
  const questions = Object.values(appAtomRegistry.get(composerDraftsAtom)).flatMap((draft) => [
    draft,
    draft.replaced
  ])
  const having = questions.filter((question) => question?.attachments?.some(({ id }) => id === receipt.id))
  expect(having.map((question) => question?.text)).toEqual(expected)
})

it("pictures that are pasted while a file is read come behind it in their order, also where their question has moved", async () => {
  const [key, reading] = [createNewTaskDraft(caseOf("loan")), Promise.withResolvers<PickedAttachments>()]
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
  const [phone, loan] = [createNewTaskDraft(caseOf("phone")), createNewTaskDraft(caseOf("loan"))]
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
