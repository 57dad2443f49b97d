import type { AtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { threadEnvironment } from "../../connection/environmentThreads"
import { asking } from "../../connection/asking"

type Call<Command> =
  Command extends AtomCommand<infer Input, infer _Answer, infer _Error>
    ? (
        environmentId: EnvironmentId,
        input: Input extends { readonly input: infer Asked } ? Asked : never
      ) => Promise<unknown>
    : never

const NAMES = ["startTurn", "updateMetadata", "setRuntimeMode", "setInteractionMode"] as const

/** What a message needs of its thread. Each rejects with the computer's own error. */
export type ThreadCommands = {
  readonly [Name in (typeof NAMES)[number]]: Call<(typeof threadEnvironment)[Name]>
}

export const threadCommands: ThreadCommands = {
  startTurn: (environmentId, input) => asking(environmentId, threadEnvironment.startTurn)(input),
  updateMetadata: (environmentId, input) => asking(environmentId, threadEnvironment.updateMetadata)(input),
  setRuntimeMode: (environmentId, input) => asking(environmentId, threadEnvironment.setRuntimeMode)(input),
  setInteractionMode: (environmentId, input) =>
    asking(environmentId, threadEnvironment.setInteractionMode)(input)
}
