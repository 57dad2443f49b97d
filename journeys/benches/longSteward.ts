import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"

const MINUTE_MS = 60_000

const ANSWER = `都从送达的次日起算**十五日**，已经登记到日程。

- 借条原件还在当事人手里
- 微信记录要先公证`

/** The cards and messages of a steward whose lawyer has talked to it for a long time and decided little. */
export const longSteward = (cards: number, messages: number, now: number) => {
  const at = (minutesAgo: number) => new Date(now - minutesAgo * MINUTE_MS).toISOString()
  const samples = STEWARD_SAMPLES.flatMap(({ card }) => card ?? [])
  return {
    waiting: Array.from({ length: cards }, (_, index) => {
      const sample = samples[index % samples.length]!
      return { ...sample, id: `card-${index}`, createdAt: at((cards - index) * 50) }
    }),
    waitingCount: cards,
    messages: Array.from({ length: messages }, (_, index) => ({
      id: `message-${index}`,
      ...(index % 2 === 0
        ? { role: "user", content: `第 ${index / 2 + 1} 份判决书的上诉期到哪天？` }
        : { role: "assistant", content: ANSWER }),
      createdAt: at((messages - index) * 10)
    }))
  } satisfies Partial<VeskoraAssistantSnapshot>
}
