import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { LISTS } from "./applyDecidedCard"

/**
 * Gives different cards that share an id separate ids. The computer could not tell which of them was decided, so they also lose
 * their version, without which they can't be decided here. Exact duplicates are dropped.
 */
export const toldApart = (snapshot: VeskoraAssistantSnapshot): VeskoraAssistantSnapshot => {
  const byId = Map.groupBy(
    LISTS.flatMap((list) => snapshot[list] ?? []),
    ({ id }) => id
  )
  if ([...byId.values()].every(({ length }) => length === 1)) return snapshot
  const shown = new Map<string, Set<string>>()
  const apart = (card: VeskoraAssistantCard): ReadonlyArray<VeskoraAssistantCard> => {
    const texts = new Set(byId.get(card.id)!.map((each) => JSON.stringify(each)))
    const before = shown.get(card.id) ?? new Set()
    const text = JSON.stringify(card)
    if (before.has(text)) return []
    shown.set(card.id, before.add(text))
    if (texts.size === 1) return [card]
    const { version: _, ...rest } = card
    return [{ ...rest, id: before.size === 1 ? card.id : `${card.id} ${before.size}` }]
  }
  const lists: { [List in (typeof LISTS)[number]]?: ReadonlyArray<VeskoraAssistantCard> } = {}
  for (const list of LISTS) {
    const cards = snapshot[list]
    if (cards !== undefined) lists[list] = cards.flatMap(apart)
  }
  return { ...snapshot, ...lists }
}
