import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Schema from "effect/Schema"
import { createCachedQuery } from "../../../connection/cachedQuery"
import { computerMethod } from "../../../connection/computerMethod"
import { defineStoredAnswer } from "../../../connection/storedAnswer"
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

/**
 * What a computer has recorded of the blocks in a conversation. It is kept: while the computer is away, a date that is in the
 * calendar must not look as if it still had to be entered.
 */
export const blockMarksAtom = createCachedQuery({
  method: WS_METHODS.veskoraBlockMarks,
  stored: defineStoredAnswer({
    answer: Schema.Unknown,
    kind: "block-marks",
    schemaVersion: 1,
    madeAt: () => undefined
  }),
  isOffered: ({ veskoraBlockActions }) => (veskoraBlockActions?.actions.length ?? 0) > 0,
  cacheKey: ({ threadId }) => threadId
})
