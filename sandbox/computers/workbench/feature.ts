import { VeskoraWorkbenchError } from "@quarnix/contracts/product/workbenchMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { DAY_MS, type PracticeCase } from "../practice/practiceCase.ts"
import { refusing } from "../refusal.ts"
import { Workbench } from "./workbench.ts"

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
export const workbenchOperations = (computer: Computer) => {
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

/** Spread over the days around the first start: each case has a hearing to prepare, and something to do for it. */
const seed = (computer: Computer, cases: ReadonlyArray<PracticeCase>, now: number) => {
  const day = (days: number) => new Date(now + days * DAY_MS).toLocaleDateString("sv-SE")
  const open = cases.filter(({ stage }) => stage !== "已结案").slice(0, 12)
  new Workbench(computer).write(
    open.map(({ court, key, title }, index) => ({
      key: `${key}-hearing`,
      eventId: `${key}-hearing`,
      title: "开庭",
      kind: "hearing",
      projectId: key,
      projectTitle: title,
      startsAt: `${day(index * 3)}T09:30`,
      location: court
    })),
    open.map(({ key, title }, index) => ({
      taskId: `${key}-evidence`,
      projectId: key,
      projectTitle: title,
      title: "核对证据目录",
      dueOn: day(index - 1),
      status: "open"
    }))
  )
}

/** Dates and to-dos. */
export const workbench: ComputerFeature = {
  capabilities: { veskoraWorkbench: { version: 1 } },
  start: (computer) => {
    const operations = workbenchOperations(computer)
    return {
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
