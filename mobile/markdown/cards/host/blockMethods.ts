import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import {
  createEnvironmentRpcCommand,
  createEnvironmentRpcQueryAtomFamily
} from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import type { AtomRegistry } from "effect/reactivity/AtomRegistry"
import { connectionAtomRuntime } from "../../../connection/runtime/connectionRuntime"
import {
  type BlockActionResponse,
  blockActionTransportMessage,
  normalizeBlockActionResponse
} from "../../blocks/blockActions"
import type { BlockActionTarget } from "../../blocks/blockMarks"

const blockActionCommand = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-block:action",
  tag: WS_METHODS.veskoraBlockAction
})

/** Never rejects: the answer says what failed, in words for the user. */
export const requestBlockAction = async (
  registry: AtomRegistry,
  environmentId: EnvironmentId,
  request: BlockActionTarget & { readonly threadId: ThreadId; readonly input?: object }
): Promise<BlockActionResponse> => {
  const result = await runAtomCommand(
    registry,
    blockActionCommand,
    { environmentId, input: request },
    { reportFailure: false, reportDefect: false }
  )
  if (AsyncResult.isSuccess(result)) return normalizeBlockActionResponse(result.value)
  const failure = AsyncResult.isFailure(result) ? squashAtomCommandFailure(result) : null
  return { ok: false, code: "failed", reason: blockActionTransportMessage(failure) }
}

/** Asked anew whenever a conversation is opened: until then nobody follows what is recorded in it. */
export const blockMarksAtom = createEnvironmentRpcQueryAtomFamily(connectionAtomRuntime, {
  label: "environment-data:veskora-block:marks",
  tag: WS_METHODS.veskoraBlockMarks,
  staleTimeMs: 0,
  idleTtlMs: 0
})
