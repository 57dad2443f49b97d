import { ScopedVariables } from "uniwind"
import { loadSansFonts, VESK_ORA_SANS } from "../sans/sansFont"
import type * as Native from "./StewardScope"
import { STEWARD_COLORS } from "./stewardTheme"

const variablesOf = (appearance: Native.StewardScopeProps["appearance"]) => ({
  ...STEWARD_COLORS[appearance],
  "--font-sans": `${VESK_ORA_SANS}, var(--font-system)`
})

const VARIABLES = { light: variablesOf("light"), dark: variablesOf("dark") }

/** The browser itself changes to the typeface once it is loaded. */
export function StewardScope({ appearance, children }: Native.StewardScopeProps) {
  void loadSansFonts()
  return <ScopedVariables variables={VARIABLES[appearance]}>{children}</ScopedVariables>
}
