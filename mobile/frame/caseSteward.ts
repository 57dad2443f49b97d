import { createContext, type ReactNode } from "react"

export interface CaseStewardProps {
  /** False while the screen is not seen: then the steward is not asked. */
  readonly active: boolean
  /** The computer that has the case. */
  readonly environmentId: string
  readonly projectId: string
  readonly projectTitle: string
}

/** Draws the round button that leads from a case to its steward. The shell gives it to all screens. */
export const CaseStewardContext = createContext<(steward: CaseStewardProps) => ReactNode>(() => null)
