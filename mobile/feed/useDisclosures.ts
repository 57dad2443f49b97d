import { useState } from "react"
import type { KnownTurn } from "./entries/ownQuestions"

type Ids = ReadonlySet<string>

const toggled = (ids: Ids, id: string): Ids => {
  const next = new Set(ids)
  if (!next.delete(id)) next.add(id)
  return next
}

const isAsBefore = (before: KnownTurn | null, turn: KnownTurn | null): boolean =>
  before?.turnId === turn?.turnId && before?.state === turn?.state

/** What the user has opened in a feed. */
export const useDisclosures = (latestTurn: KnownTurn | null) => {
  const [expandedTurnIds, setExpandedTurnIds] = useState<Ids>(new Set())
  const [expandedAgentSpawnIds, setExpandedAgentSpawnIds] = useState<Ids>(new Set())
  const [before, setBefore] = useState(latestTurn)

  if (!isAsBefore(before, latestTurn)) {
    setBefore(latestTurn)
    if (before !== null && latestTurn !== null) {
      const { state, turnId } = latestTurn
      // The next question closes the turn of the question before it.
      if (turnId !== before.turnId && expandedTurnIds.has(before.turnId)) {
        setExpandedTurnIds(toggled(expandedTurnIds, before.turnId))
      }
      // A user who stops the agent was reading what it does, so the turn stays open.
      const isStopped = turnId === before.turnId && before.state === "running" && state === "interrupted"
      if (isStopped && !expandedTurnIds.has(turnId)) setExpandedTurnIds(toggled(expandedTurnIds, turnId))
    }
  }
  // Every row gets these functions. New ones would have all rows drawn again with each piece of a reply.
  const [toggles] = useState(() => ({
    toggleTurn: (turnId: string) => setExpandedTurnIds((ids) => toggled(ids, turnId)),
    toggleAgents: (rowId: string) => setExpandedAgentSpawnIds((ids) => toggled(ids, rowId))
  }))
  return { expandedTurnIds, expandedAgentSpawnIds, toggles }
}
