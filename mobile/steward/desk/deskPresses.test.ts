import { expect, it } from "vitest"
import { pickingName } from "../../composer/attachments/pickingName"
import { onceAtATime } from "../../connection/underWay"
import { setComposerDraftText } from "../../outbox/drafts/draftOperations"
import { stewardDraftKey } from "../drafts/stewardDraft"
import { openPage, returnToChat } from "./deskPresses"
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
