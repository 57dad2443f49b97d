import { expect, it, vi } from "vitest"
import { eventFixture, taskFixture } from "../../workbench/rules/workbench.testing"

const latestAnswer = vi.fn()
vi.doMock("../../connection/cachedQuery", async (original) => ({
  ...(await original<object>()),
  latestAnswer
}))
const { lookAtDates } = await import("./datesBefore")

it.each([
  ["open", "there"],
  ["done", "missing"]
])("a to-do that nobody confirmed, where one of the same words is %s", async (status, found) => {
  const toDo = { title: "催法官回电", projectId: "case", dueOn: null }
  latestAnswer.mockResolvedValue({ events: [], tasks: [taskFixture(null, { ...toDo, status })] })
  const command = { environmentId: "office", op: "workbench.createTask", payload: toDo }
  expect(await lookAtDates(command as never)).toBe(found)
})

it.each([
  ["completeEvent", "开庭", true, "there"],
  ["completeEvent", "开庭", false, "missing"],
  ["completeEvent", "谈话", true, "missing"],
  ["completeTask", "阅卷", true, "there"],
  ["completeTask", "催款", true, "missing"],
  // Some computers no longer list what is done: the tick goes there once more, and changes nothing.
  ["completeTask", "立案", true, "missing"]
])("a %s that nobody confirmed: %s, done %s", async (op, id, completed, found) => {
  latestAnswer.mockResolvedValue({
    events: [
      eventFixture("2026-05-13", "hearing", { title: "开庭", completedAt: "2026-05-13" }),
      eventFixture("2026-05-14", "meeting", { title: "谈话" })
    ],
    tasks: [taskFixture(null, { title: "阅卷", status: "done" }), taskFixture(null, { title: "催款" })]
  })
  const payload = { eventId: id, taskId: id, completed }
  expect(await lookAtDates({ environmentId: "office", op: `workbench.${op}`, payload } as never)).toBe(found)
})
