import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import {
  ORCHESTRATION_WS_METHODS as METHODS,
  OrchestrationDispatchCommandError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import type { OnChanged } from "../followChanges.ts"
import { refusing } from "../refusal.ts"
import { CONNECTION_HEADER } from "../socket/connections.ts"
import { addToProject } from "./addToProject.ts"
import type { Orchestration } from "./orchestration.ts"
import { ORCHESTRATION_TABLES } from "./orchestrationTables.ts"
import { seedConversations } from "./seedConversations.ts"
import { shellStream, threadStream } from "./subscriptions.ts"
import { searchThreads } from "./threadSearch.ts"

/** If a conversation was to begin with the refused turn, the error says that the conversation is gone, too. */
const dispatchError = ({ orchestration }: Computer, command: ClientOrchestrationCommand, message: string) => {
  const isGone =
    command.type === "thread.turn.start" &&
    command.bootstrap?.createThread !== undefined &&
    !orchestration.threads.has(command.threadId)
  return new OrchestrationDispatchCommandError({
    message,
    ...(isGone ? { bootstrapThreadDisposition: "deleted" } : {})
  })
}

/** An older computer has not heard of marks and pages, and passes over the wish for them. */
const asUnderstood = <
  Input extends { readonly requestCompletionMarker?: boolean; readonly turnLimit?: number }
>(
  { kind }: Computer,
  input: Input
) => {
  if (kind.marksAndPages) return input
  const { requestCompletionMarker: _marker, turnLimit: _limit, ...understood } = input
  return understood
}

const LATE_EVENTS = "late-events"
const LATE_MS = 3_000

/** Complete, but of a type that came after this app. */
const eventOfNewerComputer = ({ sequence }: Orchestration) => ({
  kind: "event",
  event: {
    sequence: sequence + 1,
    eventId: randomUUID(),
    aggregateKind: "thread",
    aggregateId: "thread",
    occurredAt: new Date().toISOString(),
    commandId: null,
    causationEventId: null,
    correlationId: null,
    metadata: {},
    type: "thread.of-a-newer-computer",
    payload: { threadId: "thread" }
  }
})

/** The cases and their conversations. */
export const orchestration: ComputerFeature = {
  capabilities: {
    questionAttachments: true,
    threadSettlement: true,
    threadSnooze: true,
    threadPinning: true,
    threadPinReorder: true,
    threadActiveReorder: true,
    threadTitleRegeneration: true,
    veskoraThreadActions: { version: 1, rename: true, addToProject: true, retry: true, delete: true }
  },
  tables: ORCHESTRATION_TABLES,
  start: (computer) => {
    const { connections, devices, faults, orchestration: records, streams, turnDiffs } = computer
    const onTold: OnChanged = (listener) =>
      records.onRecorded(() => (faults.isOn(LATE_EVENTS) ? void setTimeout(listener, LATE_MS) : listener()))
    return {
      methods: [
        {
          reads: {
            [METHODS.getTurnDiff]: ({ threadId, fromTurnCount, toTurnCount }) =>
              Effect.sync(() => ({
                threadId,
                fromTurnCount,
                toTurnCount,
                diff: turnDiffs.between(threadId, fromTurnCount, toTurnCount)
              })),
            [METHODS.getFullThreadDiff]: ({ threadId, toTurnCount }) =>
              Effect.sync(() => ({
                threadId,
                fromTurnCount: 0,
                toTurnCount,
                diff: turnDiffs.between(threadId, 0, toTurnCount)
              })),
            [METHODS.searchThreads]: ({ query, limit }) =>
              Effect.sync(() => ({ matches: searchThreads(records.threads.values(), query, limit) })),
            [METHODS.getArchivedShellSnapshot]: () => Effect.sync(() => records.shellSnapshot(true)),
            [METHODS.subscribeShell]: (input) => shellStream(records, onTold, asUnderstood(computer, input)),
            [METHODS.subscribeThread]: (input, { headers }) => {
              const session = connections.find(headers[CONNECTION_HEADER])?.session
              const drawsCards = () => session !== undefined && devices.drawsCards(session.id)
              return threadStream(records, onTold, asUnderstood(computer, input), drawsCards)
            }
          },
          changes: {
            [METHODS.dispatchCommand]: (command) =>
              refusing(
                () => computer.dispatch(command),
                ({ message }) => dispatchError(computer, command, message)
              )
          }
        },
        {
          capability: "veskoraThreadActions",
          changes: { [WS_METHODS.veskoraThreadAddToProject]: (input) => addToProject(computer, input) }
        }
      ],
      seed: (cases, now) => seedConversations(computer, cases, now),
      buttons: {
        "undecodable-record": {
          label: "发一条无法解读的记录",
          press: streams.send({ kind: "nonsense" })
        },
        "unknown-event": {
          label: "在打开的对话里发一个未知类型的事件",
          press: Effect.suspend(() => streams.send(eventOfNewerComputer(records), METHODS.subscribeThread))
        }
      },
      switches: { [LATE_EVENTS]: "变化比回执晚三秒到" }
    }
  }
}
