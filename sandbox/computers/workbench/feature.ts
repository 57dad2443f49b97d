import { VeskoraWorkbenchError, VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { DAY_MS, type PracticeCase } from "../practice/practiceCase.ts"
import { refusing } from "../refusal.ts"
import { localDay, Workbench } from "./workbench.ts"

const Created = Schema.Record(Schema.String, Schema.String)

/** Makes a thing once, however often the phone asks for it. */
const createdOnce = ({ documents }: Computer, commandId: string, create: () => string): string => {
  const created = documents.readOr("workbench-created", Created, (): typeof Created.Type => ({}))
  const id = created[commandId] ?? create()
  if (created[commandId] === undefined) {
    documents.write("workbench-created", Created, { ...created, [commandId]: id })
  }
  return id
}

const answering = <A>(act: () => A) =>
  refusing(act, ({ message }) => new VeskoraWorkbenchError({ reason: "not_found", message }))

/** By their names, what phones may ask for; also while the computer sleeps. */
const workbenchOperations = (computer: Computer) => {
  const workbench = new Workbench(computer)
  return {
    completeEvent: ({ completed, eventId }: { readonly eventId: string; readonly completed: boolean }) => ({
      ok: true,
      completedAt: workbench.completeEvent(eventId, completed)
    }),
    completeTask: ({ completed, taskId }: { readonly taskId: string; readonly completed: boolean }) => {
      workbench.completeTask(taskId, completed)
      return { ok: true }
    },
    createTask: (given: { readonly commandId: string } & Parameters<Workbench["createTask"]>[0]) => ({
      ok: true,
      taskId: createdOnce(computer, given.commandId, () => workbench.createTask(given))
    }),
    createEvent: (given: { readonly commandId: string } & Parameters<Workbench["createEvent"]>[0]) => ({
      ok: true,
      eventId: createdOnce(computer, given.commandId, () => workbench.createEvent(given))
    })
  }
}

/** A hearing now and then, and what leads to it. Days are counted from the first start. */
const DATES: ReadonlyArray<{
  readonly kind: string
  readonly title: string
  readonly day: number
  readonly time?: string
  readonly place?: string
}> = [
  { kind: "hearing", title: "一审开庭", day: 0, time: "23:30" },
  { kind: "deadline", title: "举证期限届满", day: 2 },
  { kind: "meeting", title: "会见当事人", day: -1, time: "15:00", place: "律所会议室" },
  { kind: "hearing", title: "二审开庭", day: 6, time: "09:30" },
  { kind: "errand", title: "到法院阅卷", day: 3, time: "14:00" },
  { kind: "deadline", title: "上诉期限届满", day: 11 },
  { kind: "hearing", title: "庭前会议", day: 19, time: "10:00" }
]

const TO_DO: ReadonlyArray<{ readonly title: string; readonly day: number | null }> = [
  { title: "核对证据目录", day: -2 },
  { title: "起草代理意见", day: 1 },
  { title: "给当事人回电话", day: 0 },
  { title: "整理庭审笔录", day: null },
  { title: "申请调查令", day: 9 }
]

/** Each open case has a date and something to do for it. */
const seed = (computer: Computer, cases: ReadonlyArray<PracticeCase>, now: number) => {
  const dated = (days: number) => localDay(now + days * DAY_MS)
  const open = cases.filter(({ stage }) => stage !== "已结案")
  new Workbench(computer).write(
    open.map(({ court, key, title: projectTitle }, index) => {
      const { day, kind, place, time, title } = DATES[index % DATES.length]!
      const weeks = Math.floor(index / DATES.length) * 7
      const date = dated(day + weeks)
      return {
        key: `${key}-${kind}`,
        eventId: `${key}-${kind}`,
        title,
        kind,
        projectId: key,
        projectTitle,
        startsAt: time === undefined ? date : `${date}T${time}`,
        allDay: time === undefined,
        location: place ?? court
      }
    }),
    open.map(({ key, title: projectTitle }, index) => {
      const { day, title } = TO_DO[index % TO_DO.length]!
      return {
        taskId: `${key}-task`,
        projectId: key,
        projectTitle,
        title,
        dueOn: day === null ? null : dated(day),
        status: "open"
      }
    })
  )
}

/** Dates and to-dos. */
export const workbench: ComputerFeature = {
  capabilities: { veskoraWorkbench: { version: 1 } },
  start: (computer) => {
    const operations = workbenchOperations(computer)
    return {
      operations: Object.fromEntries(
        Object.entries(operations).map(([name, operation]) => [`workbench.${name}`, operation])
      ),
      published: {
        workbench: () => Schema.encodeSync(VeskoraWorkbenchSnapshot)(new Workbench(computer).snapshot())
      },
      methods: [
        {
          capability: "veskoraWorkbench",
          reads: {
            [WS_METHODS.veskoraWorkbenchSnapshot]: () => Effect.sync(() => new Workbench(computer).snapshot())
          },
          changes: {
            [WS_METHODS.veskoraWorkbenchCompleteEvent]: (input) =>
              answering(() => operations.completeEvent(input)),
            [WS_METHODS.veskoraWorkbenchCompleteTask]: (input) =>
              answering(() => operations.completeTask(input)),
            [WS_METHODS.veskoraWorkbenchCreateTask]: (input) => answering(() => operations.createTask(input)),
            [WS_METHODS.veskoraWorkbenchCreateEvent]: (input) =>
              answering(() => operations.createEvent(input))
          }
        }
      ],
      seed: (cases, now) => seed(computer, cases, now)
    }
  }
}
