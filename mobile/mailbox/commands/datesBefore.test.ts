import { expect, it, vi } from "vitest"
import { taskFixture } from "../../workbench/rules/workbench.testing"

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
