import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"

export const LISTS = ["waiting", "doing", "doneToday", "infoCards", "snoozed"] as const

type CardList = (typeof LISTS)[number]

/** The list that a card belongs to. Null for a card that no screen shows any more. */
const listOf = ({ class: cardClass, kind, status }: VeskoraAssistantCard): CardList | null => {
  if (cardClass === "info" && kind !== "progress" && status === "pending") return "infoCards"
  if (status === "snoozed") return "snoozed"
  if (cardClass !== "info" && (status === "pending" || status === "failed")) return "waiting"
  if (status === "executing") return "doing"
  return status === "done" ? "doneToday" : null
}

export const findAssistantCard = (
  snapshot: VeskoraAssistantSnapshot,
  cardId: string
): VeskoraAssistantCard | undefined =>
  LISTS.flatMap((list) => snapshot[list] ?? []).find(({ id }) => id === cardId)

/** Moves a card to the start of the list that it now belongs to. A list that the computer left out stays out. */
export const applyDecidedCard = (
  snapshot: VeskoraAssistantSnapshot,
  card: VeskoraAssistantCard
): VeskoraAssistantSnapshot => {
  const target = listOf(card)
  const filed: { [List in CardList]?: ReadonlyArray<VeskoraAssistantCard> } = {}
  for (const list of LISTS) {
    const others = snapshot[list]?.filter(({ id }) => id !== card.id)
    if (others !== undefined) filed[list] = list === target ? [card, ...others] : others
  }
  return { ...snapshot, ...filed, waitingCount: filed.waiting?.length ?? 0 }
}
