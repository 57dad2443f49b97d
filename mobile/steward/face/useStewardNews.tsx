import { useAtomValue } from "@effect/atom-react/Hooks"
import { useDeferredValue } from "react"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { stewardsAtom } from "../data/stewardsAtom"
import { ASSISTANT_BADGE_REFRESH_MS, useAssistant } from "../data/useAssistant"
import { scopeAssistantSnapshot } from "../rules/assistantSummary"
import { StewardAvatar, stewardButtonRing } from "./StewardAvatar"
import { StewardBadge } from "./StewardBadge"
import { STEWARD_AVATAR_IN_BUTTON, type StewardNews } from "./StewardButton"

interface StewardNewsOptions {
  /** False while the button is not seen: then the steward is not asked. */
  readonly active: boolean
  readonly environmentId?: string
  /** Counts only the cards of this case. */
  readonly projectId?: string
}

export const useStewardNews = ({ active, environmentId, projectId }: StewardNewsOptions): StewardNews => {
  const { dark } = useStewardPalette()
  const assistant = useAssistant({ active, environmentId, intervalMs: ASSISTANT_BADGE_REFRESH_MS })
  // Buttons also stand on screens below the current one, which is drawn first.
  const snapshot = useDeferredValue(assistant.snapshot)
  const stewards = useDeferredValue(useAtomValue(stewardsAtom))
  const scoped = snapshot && scopeAssistantSnapshot(snapshot, projectId ?? null)
  // A computer may leave out some of very many cards, and still counts them.
  const waitingAnywhere = stewards.reduce((sum, { waiting }) => sum + waiting, 0)
  const waiting = projectId === undefined ? waitingAnywhere : (scoped?.waiting.length ?? 0)
  return {
    waiting,
    avatar: (
      <StewardAvatar
        size={STEWARD_AVATAR_IN_BUTTON}
        avatarUrl={snapshot?.avatarDataUrl}
        active={(scoped?.doing.length ?? 0) > 0}
        ring={stewardButtonRing(dark)}
        shadow="none"
      />
    ),
    badge: <StewardBadge count={waiting} />
  }
}
