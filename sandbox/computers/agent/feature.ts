import { VeskoraThreadActionError } from "@quarnix/contracts/product/threadActions"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import type { ComputerFeature } from "../computerFeature.ts"
import { isBusy } from "../orchestration/commandEvents.ts"
import { ANSWERS_LOST, startAgent } from "./agent.ts"
import { ThreadNotes } from "./threadNotes.ts"

/** Answers what is asked in conversations, and the last question again where somebody wants that. */
export const agent: ComputerFeature = {
  start: (computer) => ({
    work: startAgent(computer),
    switches: { [ANSWERS_LOST]: "收下回答，却交不到助理手里" },
    methods: [
      {
        capability: "veskoraThreadActions",
        changes: {
          [WS_METHODS.veskoraThreadRetry]: ({ threadId }) =>
            Effect.suspend(() => {
              const notes = new ThreadNotes(computer.orchestration, threadId)
              const { thread } = notes
              const question = thread?.messages.findLast(({ role }) => role === "user")
              if (thread === undefined || question === undefined) {
                return Effect.fail(
                  new VeskoraThreadActionError({ reason: "not_found", message: "会话不存在" })
                )
              }
              if (isBusy(thread)) {
                return Effect.fail(new VeskoraThreadActionError({ reason: "running", message: "会话运行中" }))
              }
              const { interactionMode, runtimeMode } = thread
              notes.record({
                type: "thread.turn-start-requested",
                payload: {
                  threadId,
                  messageId: question.id,
                  interactionMode,
                  runtimeMode,
                  createdAt: new Date().toISOString()
                }
              })
              return Effect.succeed({})
            })
        }
      }
    ]
  })
}
