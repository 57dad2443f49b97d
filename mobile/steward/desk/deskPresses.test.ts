import { expect, it } from "vitest"
import { pickingName } from "../../composer/attachments/pickingName"
import { onceAtATime } from "../../connection/underWay"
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
  const photo = Promise.withResolvers<void>()
  const picking = onceAtATime(pickingName(key), () => photo.promise)
  expect(afterOtherPages()).toEqual(project)
  photo.resolve()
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
