import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { holdLimit } from "../../scripts/limits.ts"
import type { Decision } from "../mailbox/decision"
import type { WorkbenchSource } from "./rules/workbenchItems"

// A firm's whole year on three computers: how long it takes until the day, the week, the month and the list of to-dos
// are arranged, when the app opens and when one to-do is ticked. The screen has to follow the lawyer's finger, on a phone
// four times slower than this machine.

await import("../outbox/suddenEnd/appInNode.testing.ts")
const { addDays } = await import("../theme/time/calendarDate")
const { dotsByDay } = await import("./rules/tones")
const { workbenchSubrowModel } = await import("./rules/headings")
const { findNextTodayEvent, workbenchDayScheduleItems } = await import("./rules/schedule")
const { allTodoItems, NOTHING_TICKED, todoCounts, workbenchActionItems } = await import("./rules/toDo")
const { collectWorkbenchItems } = await import("./rules/workbenchItems")
const { withDecisions } = await import("./data/workbenchSources")

const COMPUTERS = 3
const ITEMS_OF_EACH = 1000
/** Takes some ten seconds: other programs may disturb all rounds that are made within a second or two. */
const ROUNDS = 400
const SLOWER = 4
const MAX_OPENING_MS = 50
/** One frame. */
const MAX_TICK_MS = 16

const today = "2026-05-13"
const kinds = ["hearing", "deadline", "meeting", "errand"]

const snapshotOf = (computer: number): VeskoraWorkbenchSnapshot => {
  const indexes = Array.from(Array(ITEMS_OF_EACH / 2).keys())
  /** Spread over a year, in no order. */
  const dateOf = (index: number) => addDays(today, ((index * 167 + computer) % 365) - 180)
  const ofCase = (index: number) => ({
    projectId: `case-${index % 60}`,
    projectTitle: `陈某与第 ${index % 60} 公司劳动争议案`
  })
  return {
    today,
    generatedAt: `${today}T08:00:00Z`,
    events: indexes.map((index) => ({
      ...ofCase(index),
      key: `event-${index}`,
      eventId: `event-${index}`,
      title: `第 ${index} 次开庭`,
      kind: kinds[index % kinds.length]!,
      startsAt: `${dateOf(index)}T${String(8 + (index % 10)).padStart(2, "0")}:30`,
      location: "市中级人民法院第三法庭",
      completedAt: index % 3 === 0 ? `${today}T08:00:00Z` : null
    })),
    tasks: indexes.map((index) => ({
      ...ofCase(index),
      taskId: `task-${index}`,
      title: `整理第 ${index} 份证据`,
      dueOn: index % 5 === 0 ? null : dateOf(index),
      status: index % 3 === 0 ? "done" : "open"
    }))
  }
}

let sources: ReadonlyArray<WorkbenchSource> = Array.from({ length: COMPUTERS }, (_, computer) => ({
  environmentId: EnvironmentId.make(`computer-${computer}`),
  label: `第 ${computer} 台`,
  online: true,
  offlineWriteSupported: true,
  snapshot: snapshotOf(computer),
  toBeMade: []
}))
const [first] = sources

/** Everything that the open screens draw. */
const arrange = () => {
  const items = collectWorkbenchItems(sources, today)
  const { kept } = NOTHING_TICKED
  const actions = workbenchActionItems(items, today, kept)
  return {
    items,
    actions,
    nextEvent: findNextTodayEvent(items, today, 9 * 60),
    counts: todoCounts(allTodoItems(items, today, kept), { today, lastOfWeek: "2026-05-17" }),
    dots: dotsByDay(items, today),
    schedule: workbenchDayScheduleItems(items, today),
    summary: workbenchSubrowModel({
      items,
      actionCount: actions.length,
      isAllKnown: true,
      selectedDate: today,
      today,
      mode: "week"
    })
  }
}

const tick = (taskId: string, completed: boolean) => {
  const decision: Decision = {
    environmentId: first!.environmentId,
    id: taskId,
    op: "workbench.completeTask",
    payload: { taskId, completed },
    decidedAt: "",
    isQueued: false,
    doneAt: null
  }
  const [ticked, ...others] = sources
  const snapshot = reuseUnchanged(ticked!.snapshot, withDecisions(first!.snapshot!, [decision]))
  sources = [{ ...ticked!, snapshot }, ...others]
}

const timed = (work: () => void) => {
  const began = performance.now()
  work()
  return performance.now() - began
}

const [opening, ticking]: [Array<number>, Array<number>] = [[], []]
for (let round = 0; round < ROUNDS; round++) {
  // Nothing is left of the last round: every row says something else.
  sources = sources.map((source) => ({ ...source, online: !source.online }))
  opening.push(timed(arrange))
  const before = arrange().counts.all
  ticking.push(
    timed(() => {
      tick("task-1", round % 2 === 0)
      if (arrange().counts.all === before) throw new Error("Nobody would see the tick.")
    })
  )
}

/** The fastest round is the one that nothing else on the machine disturbed. */
const onAnOldPhone = (times: ReadonlyArray<number>) => Math.min(...times) * SLOWER
holdLimit({
  what: `arranging ${COMPUTERS * ITEMS_OF_EACH} dates and to-dos`,
  measured: onAnOldPhone(opening),
  most: MAX_OPENING_MS,
  unit: "ms"
})
holdLimit({ what: "one tick among them", measured: onAnOldPhone(ticking), most: MAX_TICK_MS, unit: "ms" })
