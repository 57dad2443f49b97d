import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { addDays } from "../../theme/time/calendarDate"
import { NOTHING_TICKED, workbenchActionItems } from "./toDo"
import { eventFixture, sourceFixture, taskFixture, today } from "./workbench.testing"
import { collectWorkbenchItems } from "./workbenchItems"
import { workbenchPicture } from "./workbenchPicture"

const toDo = (...sources: Parameters<typeof collectWorkbenchItems>[0]) =>
  workbenchActionItems(collectWorkbenchItems(sources, today), today, NOTHING_TICKED.kept)

it("the next start shows at once how much there is to do, from little that is stored", () => {
  const days = Array.from({ length: 300 }, (_, index) => addDays(today, index - 20))
  const busy = sourceFixture([
    ...days.map((day) => taskFixture(day)),
    ...days.map((day) => eventFixture(day, "deadline")),
    eventFixture("2025-02-03", "hearing"),
    eventFixture("2025-02-03", "errand", { title: "出差", endsAt: addDays(today, 2) }),
    eventFixture(addDays(today, 1), "hearing", { title: "一审开庭" })
  ])
  const { moreToDo, sources } = workbenchPicture([busy, sourceFixture([], { snapshot: null })], today, false)
  const shown = sources.map(({ snapshot }) => sourceFixture([...snapshot.events, ...snapshot.tasks]))
  expect(toDo(...shown).length + moreToDo).toBe(toDo(busy).length)
  expect(toDo(...shown).slice(0, 10)).toEqual(toDo(busy).slice(0, 10))
  expect(sources[0]!.snapshot.events.map(({ title }) => title)).toEqual(
    expect.arrayContaining(["一审开庭", "出差"])
  )
  expect(JSON.stringify(sources).length).toBeLessThan(JSON.stringify(busy.snapshot).length / 3)
})

it("whose deadline it is, the next start says at once", () => {
  const travel = { environmentId: EnvironmentId.make("travel"), label: "笔记本" }
  const deadline = taskFixture(today, { title: "交证据", projectTitle: "借款案" })
  const mine = sourceFixture([deadline], { sharedCases: { case: "办公室电脑" } })
  const copy = sourceFixture([{ ...deadline }], { ...travel, sharedCases: { case: "笔记本" } })
  const other = sourceFixture([{ ...deadline, projectId: "other", projectTitle: "工资案" }], {
    ...travel,
    sharedCases: { case: "笔记本" }
  })
  const named = ["办公室电脑 · 借款案", "笔记本 · 借款案"]
  const namesOf = (...sources: Parameters<typeof collectWorkbenchItems>[0]) =>
    toDo(...sources).map(({ caseName }) => caseName)
  expect(namesOf(mine, copy)).toEqual(named)
  expect(namesOf(mine, other)).toEqual([named[0], "工资案"])
  const { sources } = workbenchPicture([mine, copy], today, true)
  expect(namesOf(...sources.map((source) => sourceFixture([], source)))).toEqual(named)
})
