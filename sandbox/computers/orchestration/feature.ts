import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import {
  ORCHESTRATION_WS_METHODS as METHODS,
  OrchestrationDispatchCommandError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import type { Computer } from "../computer.ts"
import type { ComputerFeature } from "../computerFeature.ts"
import { refusing } from "../refusal.ts"
import { CONNECTION_HEADER } from "../socket/connections.ts"
import { addToProject } from "./addToProject.ts"
import { ORCHESTRATION_TABLES } from "./orchestrationTables.ts"
import { seedConversations } from "./seedConversations.ts"
import { shellStream, threadStream } from "./subscriptions.ts"
import { searchThreads } from "./threadSearch.ts"

/** Nothing is left of a conversation that was to begin with a refused turn. */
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
    const { connections, devices, orchestration: records, streams, turnDiffs } = computer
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
            [METHODS.subscribeShell]: (input) => shellStream(records, asUnderstood(computer, input)),
            [METHODS.subscribeThread]: (input, { headers }) => {
              const session = connections.find(headers[CONNECTION_HEADER])?.session
              const drawsCards = () => session !== undefined && devices.drawsCards(session.id)
              return threadStream(records, asUnderstood(computer, input), drawsCards)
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
      buttons: { "undecodable-record": { label: "发一条无法解读的记录", press: streams.sendNonsense } }
    }
  }
}
