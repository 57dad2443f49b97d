import { VeskoraWorkbenchError, VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { nextSitting, workingDay } from "../practice/officeHours.ts"
import type { CalendarEntry, PracticeCase, PracticeDate } from "../practice/practiceCase.ts"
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

/** What is in the calendar of each case, and what is to be done for it. */
const seed = (computer: Computer, cases: ReadonlyArray<PracticeCase>, now: number) => {
  const dated = (days: number) => localDay(workingDay(now, days))
  const sitting = nextSitting(now)
  const startOf = ({ day, time }: PracticeDate) => {
    if (day === "next sitting") return `${localDay(sitting)}T${new Date(sitting).toTimeString().slice(0, 5)}`
    return time === undefined ? dated(day) : `${dated(day)}T${time}`
  }
  new Workbench(computer).write(
    cases.flatMap(({ calendar, court, dates = [], key, title: projectTitle }) =>
      [
        ...dates.map((date): CalendarEntry => {
          const { kind, place, title } = date
          const startsAt = startOf(date)
          return { title, kind, startsAt, allDay: !startsAt.includes("T"), location: place ?? court }
        }),
        ...(calendar?.(now) ?? [])
      ].map((entry, index) => {
        const eventId = `${key}-date-${index}`
        return { key: eventId, eventId, projectId: key, projectTitle, ...entry }
      })
    ),
    cases.flatMap(({ key, title: projectTitle, toDo = [] }) =>
      toDo.map(({ day, title }, index) => ({
        taskId: `${key}-task-${index}`,
        projectId: key,
        projectTitle,
        title,
        dueOn: day === null ? null : dated(day),
        status: "open"
      }))
    )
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
