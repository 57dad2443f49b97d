import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { withDraft, withPrefill, withReplacedBack } from "../../outbox/drafts/draftChanges"
import {
  appendComposerDraftAttachments,
  createNewTaskDraft,
  retargetNewTaskDraft,
  setComposerDraftText
} from "../../outbox/drafts/draftOperations"
import { isPickingFor } from "./pickingName"
import { giveUpPicking, movePicking, pickInto, putPickingAside } from "./pickInto"

const receipt = { id: "r", type: "file", name: "借条.pdf", mimeType: "", sizeBytes: 1, fileUri: "" } as const
const caseOf = (projectId: string) => ({
  environmentId: EnvironmentId.make("office"),
  projectId: ProjectId.make(projectId)
})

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
  read.resolve({ attachments: [receipt], error: null })
  await picking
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
  await pickSlowly(key, () => {
    putPickingAside(key)
    beginAbout(key, "")
  })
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
  movePicking(phone, loan, addTo(loan))
  await expect.poll(() => isPickingFor(phone)).toBe(false)
  giveUpPicking(phone)
  await finishSecond("second")
  await expect.poll(() => isPickingFor(loan)).toBe(true)

  // Back, and there again.
  movePicking(loan, phone, addTo(phone))
  movePicking(phone, loan, addTo(loan))
  await expect.poll(() => [phone, loan].map(isPickingFor)).toEqual([false, true])
  await finishFirst("first")
  await expect.poll(() => isPickingFor(loan)).toBe(false)
  expect(getComposerDraftSnapshot(phone).attachments).toEqual([])
  expect(getComposerDraftSnapshot(loan).attachments.map(({ id }) => id)).toEqual(["second", "first"])
})
