import { expect, it, onTestFinished } from "vitest"
import { pickInto } from "../../composer/attachments/pickInto"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { hostTopToasts } from "../../theme/overlays/topToast"
import { stewardDraftKey } from "../drafts/stewardDraft"
import { leaveCase, noteFocus, openPage, returnToChat, showSpoken } from "./deskPresses"
import { openDesk, viewOfDesk } from "./stewardDesk"

const project = { id: "case", title: "案件" }
const key = stewardDraftKey("office", project.id)

const afterOtherPages = () => {
  const desk = openDesk("office", () => undefined, { project })
  openPage(desk, "today")
  openPage(desk, "tasks")
  returnToChat(desk)
  return viewOfDesk(desk).project
}

it("a look at other pages does not part what is begun for a case from it, such as a photo that is still being read", async () => {
  expect(afterOtherPages()).toBeNull()
  const photo = Promise.withResolvers<PickedAttachments>()
  const picking = pickInto(
    key,
    attachmentRoom(null, 0),
    () => photo.promise,
    () => 0
  )
  expect(afterOtherPages()).toEqual(project)
  photo.resolve({ attachments: [], error: null })
  await picking
  expect(afterOtherPages()).toBeNull()
  setComposerDraftText(key, "开庭前提醒我")
  expect(afterOtherPages()).toEqual(project)
})

it("who leaves a case in the middle of a question about it is told where the question waits", () => {
  const told: Array<string | null> = []
  onTestFinished(hostTopToasts((text) => void told.push(text)))
  const leave = () => leaveCase(openDesk("office", () => undefined, { project }))
  setComposerDraftText(key, "")
  leave()
  expect(told).toEqual([])
  setComposerDraftText(key, "开庭前提醒我")
  leave()
  expect(told).toEqual(["没发出的话在「案件」的对话里"])
})

it("words that were spoken for a case do not take away the card that is being answered", () => {
  const desk = openDesk("office", () => undefined)
  noteFocus(desk, "card")
  showSpoken(desk, project)
  expect(viewOfDesk(desk).project).toBeNull()
  noteFocus(desk, null)
  showSpoken(desk, project)
  expect(viewOfDesk(desk).project).toEqual(project)
})
