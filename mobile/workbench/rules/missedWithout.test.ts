import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { missedWithout } from "./missedWithout"
import { eventFixture, sourceFixture, taskFixture, titlesOf, today } from "./workbench.testing"
import { collectWorkbenchItems } from "./workbenchItems"

it("without an old computer, a lawyer would miss what the copy of its cases on the new one lacks", () => {
  const projectTitle = "离婚纠纷"
  const hearing = eventFixture("2026-05-20T09:30", "hearing", { projectTitle })
  const toDo = taskFixture("2026-05-01", { title: "阅卷", projectTitle })
  const old = sourceFixture([
    hearing,
    toDo,
    eventFixture("2026-05-21", "deadline", { title: "上诉期届满", projectTitle }),
    eventFixture("2026-05-21", "deadline", { projectTitle: "只在旧电脑上的案件" }),
    eventFixture(`${today}T16:00`, "other", { title: "与法官通电话" }),
    eventFixture("2026-05-20", "meeting", { title: "每周例会", recurring: true }),
    eventFixture("2026-05-12", "meeting", { title: "昨天的会见" }),
    taskFixture(null, { title: "寄材料", status: "done" })
  ])
  // The other computer knows what was done there.
  const copy = sourceFixture([hearing, { ...toDo, status: "done" }], {
    environmentId: EnvironmentId.make("new")
  })
  const items = collectWorkbenchItems([old, copy], today)
  expect(titlesOf(missedWithout("office", items, today))).toEqual(["与法官通电话", "上诉期届满"])
  expect(missedWithout("new", items, today)).toEqual([])
})
