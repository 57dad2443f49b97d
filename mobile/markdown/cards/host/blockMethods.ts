import { createEnvironmentRpcQueryAtomFamily } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { JUST_NOW_MS } from "../../../connection/cachedQuery"
import { computerMethod } from "../../../connection/computerMethod"
import { connectionAtomRuntime } from "../../../connection/runtime/connectionRuntime"
import {
  type BlockActionResponse,
  blockActionTransportMessage,
  normalizeBlockActionResponse
} from "../../blocks/blockActions"
import type { BlockActionTarget } from "../../blocks/blockMarks"

const act = computerMethod(WS_METHODS.veskoraBlockAction)

/** Never rejects: the answer says what failed, in words for the user. */
export const requestBlockAction = (
  environmentId: EnvironmentId,
  request: BlockActionTarget & { readonly threadId: ThreadId; readonly input?: object }
): Promise<BlockActionResponse> =>
  act(environmentId, request).then(normalizeBlockActionResponse, (failure: unknown) => ({
    ok: false,
    code: "failed",
    reason: blockActionTransportMessage(failure)
  }))

/** Asked again whenever a conversation is opened: while it is closed, the app hears of no new marks. */
export const blockMarksAtom = createEnvironmentRpcQueryAtomFamily(connectionAtomRuntime, {
  label: "environment-data:veskora-block:marks",
  tag: WS_METHODS.veskoraBlockMarks,
  staleTimeMs: JUST_NOW_MS,
  idleTtlMs: JUST_NOW_MS
})
