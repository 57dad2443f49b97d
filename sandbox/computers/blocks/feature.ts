import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { BLOCK_KINDS } from "@quarnix/shared/blockExamples"
import * as Effect from "effect/Effect"
import type { ComputerFeature } from "../computerFeature.ts"
import { BLOCK_ACTIONS, BlockMarks } from "./blockMarks.ts"

/** Blocks in the agent's replies, and what can be done with them in the case. */
export const blocks: ComputerFeature = {
  capabilities: {
    veskoraRichBlocks: { version: 1, kinds: BLOCK_KINDS },
    veskoraBlockActions: { version: 1, actions: BLOCK_ACTIONS }
  },
  start: (computer) => {
    const marks = new BlockMarks(computer)
    return {
      methods: [
        {
          capability: "veskoraBlockActions",
          reads: {
            [WS_METHODS.veskoraBlockMarks]: ({ threadId }) =>
              Effect.sync(() => ({ marks: marks.of(threadId) }))
          },
          changes: {
            [WS_METHODS.veskoraBlockAction]: (request) => Effect.sync(() => marks.act(request))
          }
        }
      ]
    }
  }
}
