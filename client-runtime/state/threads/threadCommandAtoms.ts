import type { ThreadId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { SecureRandom } from "effect/crypto/SecureRandom"
import type * as Effect from "effect/Effect"
import type { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { createAtomCommandScheduler } from "../commandScheduler.ts"
import {
  type ConnectionRuntime,
  createEnvironmentCommand,
  createEnvironmentRpcCommand,
  type EnvironmentInput
} from "../environmentCells.ts"
import * as Commands from "../orchestrationCommands.ts"
import { lookBackInThread } from "./lookBackInThread.ts"

/** All that can be asked of a thread. What is asked of one thread reaches the computer in the order it was asked in. */
export const createThreadEnvironmentAtoms = <R, ER>(runtime: ConnectionRuntime<R | SecureRandom, ER>) => {
  const scheduler = createAtomCommandScheduler()
  const policy = (verb: string) => ({
    label: `environment-data:commands:thread:${verb}`,
    scheduler,
    concurrency: {
      mode: "serial" as const,
      key: ({ environmentId, input }: EnvironmentInput<{ readonly threadId: ThreadId }>) =>
        JSON.stringify([environmentId, input.threadId])
    }
  })
  const command = <Input extends { readonly threadId: ThreadId }, A, E>(
    verb: string,
    execute: (input: Input) => Effect.Effect<A, E, SecureRandom | EnvironmentSupervisor>
  ) => createEnvironmentCommand(runtime, { ...policy(verb), execute })

  return {
    create: command("create", Commands.createThread),
    delete: command("delete", Commands.deleteThread),
    archive: command("archive", Commands.archiveThread),
    unarchive: command("unarchive", Commands.unarchiveThread),
    settle: command("settle", Commands.settleThread),
    unsettle: command("unsettle", Commands.unsettleThread),
    snooze: command("snooze", Commands.snoozeThread),
    unsnooze: command("unsnooze", Commands.unsnoozeThread),
    pin: command("pin", Commands.pinThread),
    unpin: command("unpin", Commands.unpinThread),
    reorderPin: command("reorder-pin", Commands.reorderPinnedThread),
    reorderActive: command("reorder-active", Commands.reorderActiveThread),
    updateMetadata: command("update-metadata", Commands.updateThreadMetadata),
    linkPullRequest: command("link-pull-request", Commands.linkThreadPullRequest),
    unlinkPullRequest: command("unlink-pull-request", Commands.unlinkThreadPullRequest),
    setRuntimeMode: command("set-runtime-mode", Commands.setThreadRuntimeMode),
    setInteractionMode: command("set-interaction-mode", Commands.setThreadInteractionMode),
    startTurn: command("start-turn", Commands.startThreadTurn),
    interruptTurn: command("interrupt-turn", Commands.interruptThreadTurn),
    respondToApproval: command("respond-to-approval", Commands.respondToThreadApproval),
    respondToUserInput: command("respond-to-user-input", Commands.respondToThreadUserInput),
    dismissUserInput: command("dismiss-user-input", Commands.dismissThreadUserInput),
    revertCheckpoint: command("revert-checkpoint", Commands.revertThreadCheckpoint),
    stopSession: command("stop-session", Commands.stopThreadSession),
    /** Does not wait for the thread's other commands: it may take long, and changes nothing. */
    lookBack: createEnvironmentCommand(runtime, {
      label: "environment-data:commands:thread:look-back",
      execute: lookBackInThread
    }),
    uploadFeedback: createEnvironmentRpcCommand(runtime, {
      ...policy("upload-feedback"),
      tag: WS_METHODS.providerUploadFeedback
    })
  }
}
