import { expect, it } from "vitest"
import { pickInto } from "../../composer/attachments/pickInto"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { stewardDraftKey } from "../drafts/stewardDraft"
import { noteFocus, openPage, returnToChat, showSpoken } from "./deskPresses"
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

it("words that were spoken for a case do not take away the card that is being answered", () => {
  const desk = openDesk("office", () => undefined)
  noteFocus(desk, "card")
  showSpoken(desk, project)
  expect(viewOfDesk(desk).project).toBeNull()
  noteFocus(desk, null)
  showSpoken(desk, project)
  expect(viewOfDesk(desk).project).toEqual(project)
})
