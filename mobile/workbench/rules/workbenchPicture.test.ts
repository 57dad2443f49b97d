import { expect, it } from "vitest"
import { plusDays } from "../../theme/time/calendarDate"
import { NOTHING_TICKED, workbenchActionItems } from "./toDo"
import { eventFixture, sourceFixture, taskFixture, today } from "./workbench.testing"
import { collectWorkbenchItems } from "./workbenchItems"
import { workbenchPicture } from "./workbenchPicture"

const toDo = (...sources: Parameters<typeof collectWorkbenchItems>[0]) =>
  workbenchActionItems(collectWorkbenchItems(sources, today), today, NOTHING_TICKED.keptIds)

it("the next start shows at once how much there is to do, from little that is stored", () => {
  const days = Array.from({ length: 300 }, (_, index) => plusDays(today, index - 20))
  const busy = sourceFixture([
    ...days.map((day) => taskFixture(day)),
    ...days.map((day) => eventFixture(day, "deadline")),
    eventFixture("2025-02-03", "hearing"),
    eventFixture(plusDays(today, 1), "hearing", { title: "一审开庭" })
  ])
  const { moreToDo, sources } = workbenchPicture([busy, sourceFixture([], { snapshot: null })], today)
  const shown = sources.map(({ snapshot }) => sourceFixture([...snapshot.events, ...snapshot.tasks]))
  expect(toDo(...shown).length + moreToDo).toBe(toDo(busy).length)
  expect(toDo(...shown).slice(0, 10)).toEqual(toDo(busy).slice(0, 10))
  expect(sources[0]!.snapshot.events.some(({ title }) => title === "一审开庭")).toBe(true)
  expect(JSON.stringify(sources).length).toBeLessThan(JSON.stringify(busy.snapshot).length / 3)
})
