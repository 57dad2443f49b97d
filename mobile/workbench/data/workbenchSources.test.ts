import { expect, it } from "vitest"
import type { Decision } from "../../mailbox/decision"
import { eventFixture, taskFixture } from "../rules/workbench.testing"
import { withDecisions } from "./workbenchSources"

const decision = (op: Decision["op"], payload: object) =>
  ({
    environmentId: "office",
    id: "new",
    op,
    payload,
    decidedAt: "2026-05-13T09:00:00Z",
    isQueued: true,
    doneAt: null
  }) as Decision
const hearing = { title: "开庭", kind: "hearing", projectId: "case", date: "2027-03-01", time: "09:30" }
const newHearing = decision("workbench.createEvent", { ...hearing, allDay: false, location: "" })
const newTask = decision("workbench.createTask", { title: "答辩状", projectId: "case", dueOn: null })

const known = { events: [eventFixture("2026-05-13", "errand")], tasks: [taskFixture(null)] }

it("what was added for a sleeping computer stands in its case, once", () => {
  const { events, tasks } = withDecisions(known, [newHearing, newTask], () => "陈某案")
  const added = [events[1], tasks[1]]
  expect(added).toMatchObject([
    { title: "开庭", startsAt: "2027-03-01T09:30", projectTitle: "陈某案" },
    { title: "答辩状", dueOn: null, projectTitle: "陈某案" }
  ])
  // The computer has created the items with its own ids, and the phone does not know that yet.
  const made = {
    events: [
      ...known.events,
      eventFixture("2027-03-01 09:30:00", "hearing", { title: "开庭", projectId: "case" })
    ],
    tasks: [taskFixture("", { title: "答辩状" })]
  }
  expect(withDecisions(made, [newHearing, newTask])).toEqual(made)
  const nextDay = { ...hearing, date: "2027-03-02", allDay: false, location: "" }
  expect(withDecisions(made, [decision("workbench.createEvent", nextDay)]).events).toHaveLength(3)
})

it("two courts that ask for her at one time stand there both", () => {
  const at = (location: string) =>
    decision("workbench.createEvent", { ...hearing, projectId: null, allDay: false, location })
  const { events } = withDecisions({ events: [], tasks: [] }, [at("海淀法院"), at("朝阳法院")])
  expect(events.map(({ location }) => location)).toEqual(["海淀法院", "朝阳法院"])
})

it("what is to be done once more stands there beside what was done", () => {
  const before = taskFixture(null, { title: "答辩状", status: "done" })
  const { tasks } = withDecisions({ events: [], tasks: [before] }, [newTask])
  expect(tasks.map(({ status }) => status)).toEqual(["done", "open"])
})

it("the last of several decisions counts", () => {
  const [{ eventId }, { taskId }] = [known.events[0]!, known.tasks[0]!]
  const shown = withDecisions(
    known,
    [true, false, true].flatMap((completed) => [
      decision("workbench.completeEvent", { eventId, completed }),
      decision("workbench.completeTask", { taskId, completed: !completed })
    ])
  )
  expect([shown.events[0]!.completedAt, shown.tasks[0]!.status]).toEqual(["pending", "open"])
})
