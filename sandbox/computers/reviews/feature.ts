import { VeskoraAttachmentError } from "@quarnix/contracts/product/attachmentChunks"
import { VeskoraReviewError } from "@quarnix/contracts/product/reviewMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import type { ComputerFeature } from "../computerFeature.ts"
import { DAY_MS } from "../practice/practiceCase.ts"
import { Refused, throwing } from "../refusal.ts"
import { opinionOf } from "./opinion.ts"
import { ALL_ITEMS, FAILING, FEWER_ITEMS, Reviews, UNKNOWN_STATUS } from "./reviews.ts"

const isRefusal = (error: unknown): error is Error =>
  error instanceof Refused || error instanceof VeskoraAttachmentError

const answering = <A>(act: () => A) =>
  Effect.mapError(
    throwing(act, isRefusal),
    ({ message }) => new VeskoraReviewError({ reason: "refused", message })
  )

/** Reviews of contracts. Whatever the contract says, they find the same. */
export const reviews: ComputerFeature = {
  capabilities: { veskoraContractReview: { version: 1 } },
  start: (computer) => {
    const own = new Reviews(computer)
    return {
      switches: {
        [FAILING]: "合同审查中途失败",
        [FEWER_ITEMS]: "合同审查漏掉两项",
        [UNKNOWN_STATUS]: "合同审查的状态不认识"
      },
      methods: [
        {
          capability: "veskoraContractReview",
          reads: {
            [WS_METHODS.veskoraReviewList]: () => answering(() => ({ runs: own.list() })),
            [WS_METHODS.veskoraReviewGet]: ({ runId }) => answering(() => own.get(runId)),
            [WS_METHODS.veskoraReviewOpinion]: ({ runId }) => answering(() => opinionOf(own.get(runId)))
          },
          changes: {
            [WS_METHODS.veskoraReviewStart]: ({ source }) => answering(() => ({ runId: own.start(source) })),
            [WS_METHODS.veskoraReviewConfirm]: ({ runId, ...plan }) =>
              answering(() => {
                own.confirm(runId, plan)
                return { ok: true }
              }),
            [WS_METHODS.veskoraReviewDecide]: ({ decision, findingId, rewrittenText }) =>
              answering(() => own.decide(findingId, decision, rewrittenText)),
            [WS_METHODS.veskoraReviewRetry]: ({ runId }) => answering(() => ({ runId: own.retry(runId) }))
          }
        }
      ],
      seed: (cases, now) => {
        const client = cases.find(({ title }) => title.includes("顾问"))
        if (client !== undefined) own.bringPast("设备采购合同.docx", client.key, now - DAY_MS)
        for (const { key, reviewedInVain = [] } of cases) {
          for (const contract of reviewedInVain) own.bringPast(contract, key, now - DAY_MS, ALL_ITEMS)
        }
      }
    }
  }
}
