import type { AtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { threadEnvironment } from "../../connection/environmentThreads"
import { runOrThrow } from "../../connection/runOrThrow"

const calling =
  <Input, A, E>(
    command: AtomCommand<{ readonly environmentId: EnvironmentId; readonly input: Input }, A, E>
  ) =>
  (environmentId: EnvironmentId, input: Input): Promise<unknown> =>
    runOrThrow(command, { environmentId, input })

/** The commands for sending a message to a conversation. Each rejects with the computer's own error. */
export const threadCommands = {
  startTurn: calling(threadEnvironment.startTurn),
  unarchive: calling(threadEnvironment.unarchive),
  updateMetadata: calling(threadEnvironment.updateMetadata),
  setRuntimeMode: calling(threadEnvironment.setRuntimeMode),
  setInteractionMode: calling(threadEnvironment.setInteractionMode)
}

export type ThreadCommands = typeof threadCommands
