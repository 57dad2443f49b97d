import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import {
  ORCHESTRATION_WS_METHODS as METHODS,
  OrchestrationDispatchCommandError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import { takeCommandFault } from "../../faults.ts"
import type { Computer } from "../computer.ts"
import { refusing } from "../refusal.ts"
import { CONNECTION_HEADER, type SocketHandlers } from "../socket/socketCalls.ts"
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

/** A command that comes over a socket, with whatever is to go wrong with it. */
const dispatch = (
  computer: Computer,
  command: ClientOrchestrationCommand,
  connectionKey: string | undefined
) =>
  Effect.gen(function* () {
    const fault = takeCommandFault(computer.faults)
    if (fault?.type === "refuse") return yield* dispatchError(computer, command, fault.message)
    const carryOut = refusing(
      () => computer.dispatch(command),
      ({ message }) => dispatchError(computer, command, message)
    )
    if (fault === null) return yield* carryOut
    if (fault.type === "drop-after") yield* carryOut
    const connection = computer.connections.find(connectionKey)
    if (connection !== undefined) yield* Deferred.succeed(connection.dropped, undefined)
    return yield* Effect.never
  })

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

export const orchestrationHandlers = (computer: Computer) => {
  const { orchestration, turnDiffs } = computer
  return {
    [METHODS.dispatchCommand]: (command, { headers }) =>
      dispatch(computer, command, headers[CONNECTION_HEADER]),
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
      Effect.sync(() => ({ matches: searchThreads(orchestration.threads.values(), query, limit) })),
    [METHODS.getArchivedShellSnapshot]: () => Effect.sync(() => orchestration.shellSnapshot(true)),
    [METHODS.subscribeShell]: (input) => shellStream(orchestration, asUnderstood(computer, input)),
    [METHODS.subscribeThread]: (input) => threadStream(orchestration, asUnderstood(computer, input))
  } satisfies SocketHandlers
}
