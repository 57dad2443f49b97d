import { CommandId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as Clock from "effect/Clock"
import { SecureRandom } from "effect/crypto/SecureRandom"
import * as Effect from "effect/Effect"
import { type MethodInput, request } from "../rpc/environmentRpc.ts"

// What the app asks a computer to do with its projects and threads. The answer says only that the computer accepted
// the command: what came of it arrives with the list and the thread.

type WireCommand = MethodInput<typeof ORCHESTRATION_WS_METHODS.dispatchCommand>
type CommandType = WireCommand["type"]
type StampedType = Extract<WireCommand, { readonly createdAt: string }>["type"]

interface Metadata {
  /** Give the same one to send a command again: it takes effect once. */
  readonly commandId?: CommandId
}
interface StampedMetadata extends Metadata {
  readonly createdAt?: string
}

type OwnFields<Command> = Command extends unknown ? Omit<Command, "type" | "commandId" | "createdAt"> : never

type CommandInput<Type extends CommandType> = OwnFields<Extract<WireCommand, { readonly type: Type }>> &
  (Type extends StampedType ? StampedMetadata : Metadata)

const commandMetadata = Effect.fnUntraced(function* ({ commandId }: Metadata) {
  if (commandId !== undefined) return { commandId }
  const random = yield* SecureRandom
  return { commandId: CommandId.make(yield* random.uuidV4()) }
})

const timestampedCommandMetadata = Effect.fnUntraced(function* (input: StampedMetadata) {
  const { commandId } = yield* commandMetadata(input)
  return { commandId, createdAt: input.createdAt ?? new Date(yield* Clock.currentTimeMillis).toISOString() }
})

const dispatch = (command: object) =>
  request(ORCHESTRATION_WS_METHODS.dispatchCommand, command as WireCommand)

const command = <const Type extends Exclude<CommandType, StampedType>>(name: string, type: Type) =>
  Effect.fn(`EnvironmentCommands.${name}`)(function* (input: CommandInput<Type>) {
    return yield* dispatch({ ...input, type, ...(yield* commandMetadata(input)) })
  })

/** A command that says when the user gave it. */
const stamped = <const Type extends StampedType>(name: string, type: Type) =>
  Effect.fn(`EnvironmentCommands.${name}`)(function* (input: CommandInput<Type>) {
    return yield* dispatch({ ...input, type, ...(yield* timestampedCommandMetadata(input)) })
  })

export const createProject = stamped("createProject", "project.create")
export const updateProject = command("updateProject", "project.meta.update")
export const deleteProject = command("deleteProject", "project.delete")

export const createThread = stamped("createThread", "thread.create")
export const deleteThread = command("deleteThread", "thread.delete")
export const archiveThread = command("archiveThread", "thread.archive")
export const unarchiveThread = command("unarchiveThread", "thread.unarchive")
export const settleThread = command("settleThread", "thread.settle")
export const unsettleThread = command("unsettleThread", "thread.unsettle")
export const snoozeThread = command("snoozeThread", "thread.snooze")
export const unsnoozeThread = command("unsnoozeThread", "thread.unsnooze")
export const pinThread = command("pinThread", "thread.pin")
export const unpinThread = command("unpinThread", "thread.unpin")
export const reorderPinnedThread = command("reorderPinnedThread", "thread.pin.reorder")
export const reorderActiveThread = command("reorderActiveThread", "thread.active.reorder")
export const updateThreadMetadata = command("updateThreadMetadata", "thread.meta.update")
export const linkThreadPullRequest = command("linkThreadPullRequest", "thread.pull-request.link")
export const unlinkThreadPullRequest = command("unlinkThreadPullRequest", "thread.pull-request.unlink")
export const setThreadRuntimeMode = stamped("setThreadRuntimeMode", "thread.runtime-mode.set")
export const setThreadInteractionMode = stamped("setThreadInteractionMode", "thread.interaction-mode.set")

export const startThreadTurn = stamped("startThreadTurn", "thread.turn.start")
export const interruptThreadTurn = stamped("interruptThreadTurn", "thread.turn.interrupt")
export const respondToThreadApproval = stamped("respondToThreadApproval", "thread.approval.respond")
export const respondToThreadUserInput = stamped("respondToThreadUserInput", "thread.user-input.respond")
export const dismissThreadUserInput = stamped("dismissThreadUserInput", "thread.user-input.dismiss")
export const revertThreadCheckpoint = stamped("revertThreadCheckpoint", "thread.checkpoint.revert")
export const stopThreadSession = stamped("stopThreadSession", "thread.session.stop")
