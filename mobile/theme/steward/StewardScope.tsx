import { type ReactNode, useLayoutEffect } from "react"
import { ScopedTheme, Uniwind } from "uniwind"
import type { ThemeAppearance } from "../catalogue/theme"
import { useSansFamily } from "../sans/useSansFamily"
import { STEWARD_COLORS } from "./stewardTheme"

/** What the styling runtime was told last. Each update makes every view of the app look up its styles again. */
const told = new Map<ThemeAppearance, string | undefined>()

export interface StewardScopeProps {
  readonly appearance: ThemeAppearance
  readonly children: ReactNode
}

export function StewardScope({ appearance, children }: StewardScopeProps) {
  const family = useSansFamily()
  useLayoutEffect(() => {
    if (told.has(appearance) && told.get(appearance) === family) return
    told.set(appearance, family)
    Uniwind.updateCSSVariables(`steward-${appearance}`, {
      ...STEWARD_COLORS[appearance],
      ...(family !== undefined && { "--font-sans": family })
    })
  }, [appearance, family])
  return <ScopedTheme theme={`steward-${appearance}`}>{children}</ScopedTheme>
}
