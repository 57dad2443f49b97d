import { VeskoraAssistantError } from "@quarnix/contracts/product/assistantMethods"
import { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { ComputerFeature } from "../computerFeature.ts"
import { refusing } from "../refusal.ts"
import { Steward } from "./steward.ts"

const answering = <A>(act: () => A) =>
  refusing(act, ({ message }) => new VeskoraAssistantError({ code: "refused", message }))

/** The assistant that brings what needs the lawyer. */
export const steward: ComputerFeature = {
  capabilities: { veskoraAssistant: { version: 2, actions: true } },
  start: (computer) => {
    const own = new Steward(computer)
    return {
      operations: {
        "assistant.decide": (given: Parameters<Steward["decide"]>[0]) => own.decide(given),
        "assistant.answer": (given: Parameters<Steward["answer"]>[0]) => own.answer(given),
        "assistant.sendPrompt": (given: Parameters<Steward["sendPrompt"]>[0]) => own.sendPrompt(given)
      },
      // Makes the steward's first cards on the same day as the cases, so that their dates agree.
      seed: () => void own.snapshot(),
      published: { assistant: () => Schema.encodeSync(VeskoraAssistantSnapshot)(own.snapshot()) },
      methods: [
        {
          capability: "veskoraAssistant",
          reads: {
            [WS_METHODS.veskoraAssistantSnapshot]: () => Effect.sync(() => own.snapshot()),
            [WS_METHODS.veskoraAssistantHistoryDay]: ({ date }) => Effect.sync(() => own.historyDay(date))
          },
          changes: {
            [WS_METHODS.veskoraAssistantDecide]: (input) => answering(() => own.decide(input)),
            [WS_METHODS.veskoraAssistantAnswer]: (input) => answering(() => own.answer(input)),
            [WS_METHODS.veskoraAssistantSendPrompt]: (input) => answering(() => own.sendPrompt(input)),
            [WS_METHODS.veskoraAssistantCancel]: () => answering(() => own.cancel()),
            [WS_METHODS.veskoraAssistantRetry]: () => answering(() => own.retry()),
            [WS_METHODS.veskoraAssistantRunPatrol]: ({ commandId }) =>
              answering(() => own.runPatrol(commandId)),
            [WS_METHODS.veskoraAssistantToggleRoutine]: ({ enabled, routineId }) =>
              answering(() => own.toggleRoutine(routineId, enabled)),
            [WS_METHODS.veskoraAssistantSetAutonomyTier]: ({ ruleId, tier }) =>
              answering(() => own.setTier(ruleId, tier))
          }
        }
      ]
    }
  }
}
