import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"

/** Cards that were put off until a time wait again from then on. */
export const awakeCards = (snapshot: VeskoraAssistantSnapshot, now: number): VeskoraAssistantSnapshot => {
  const isDue = ({ snoozedUntil }: VeskoraAssistantCard) => Date.parse(snoozedUntil ?? "") <= now
  const due = snapshot.snoozed?.filter(isDue) ?? []
  if (due.length === 0) return snapshot
  const waiting = [
    ...due.map((card) => ({ ...card, status: "pending", snoozedUntil: null })),
    ...snapshot.waiting
  ]
  return {
    ...snapshot,
    waiting,
    waitingCount: waiting.length,
    snoozed: snapshot.snoozed!.filter((card) => !isDue(card))
  }
}
