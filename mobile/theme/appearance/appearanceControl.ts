import type { ThemeAppearance } from "../catalogue/theme"
import {
  createMobileThemeRuntimeOperations,
  type MobileThemeRuntimeOperation,
  type MobileThemeRuntimeState
} from "../colours/stylingThemes"
import {
  createMobileThemePairPatch,
  createMobileThemeSelectionPatch,
  resolveMobileThemeIds,
  type MobileThemeId,
  type MobileThemeIdPair,
  type MobileThemeMode,
  type MobileThemePreferencePatch
} from "../colours/themeChoice"

interface AppearanceOutlets {
  /** Passes an operation on to the styling runtime or the platform. */
  readonly carryOut: (operation: MobileThemeRuntimeOperation) => void
  /** Light or dark, as the system shows it while the app overrides nothing. */
  readonly systemAppearance: () => ThemeAppearance
}

/**
 * Keeps the styling runtime and the platform in step with what the user chose. A choice takes effect
 * at once; the next drawing then finds nothing left to tell.
 */
export class AppearanceControl {
  readonly #outlets: AppearanceOutlets
  #told: MobileThemeRuntimeState | null = null
  #themeIds: MobileThemeIdPair = resolveMobileThemeIds({})

  constructor(outlets: AppearanceOutlets) {
    this.#outlets = outlets
  }

  drawn(state: MobileThemeRuntimeState, themeIds: MobileThemeIdPair): void {
    this.#themeIds = themeIds
    this.#tell(state)
  }

  /**
   * Builds on the latest choice, not on the drawn one: two choices made before the next drawing both
   * stay.
   */
  chooseTheme(
    shownAppearance: ThemeAppearance,
    appearance: ThemeAppearance,
    themeId: MobileThemeId
  ): MobileThemePreferencePatch {
    return this.#chosen(createMobileThemeSelectionPatch(this.#themeIds, shownAppearance, appearance, themeId))
  }

  chooseThemeForBoth(themeId: MobileThemeId): MobileThemePreferencePatch {
    return this.#chosen(createMobileThemePairPatch(themeId))
  }

  chooseMode(drawn: MobileThemeRuntimeState, themeMode: MobileThemeMode): void {
    const from = this.#told ?? drawn
    if (themeMode !== "system") return this.#tell({ ...from, themeMode, themeAppearance: themeMode })
    // The system tells its own appearance only once the app no longer overrides it.
    this.#outlets.carryOut({ kind: "set-appearance-mode", appearance: from.themeAppearance, themeMode })
    this.#told = { ...from, themeMode, themeAppearance: this.#outlets.systemAppearance() }
  }

  chooseBaseFontSize(drawn: MobileThemeRuntimeState, baseFontSize: number): void {
    this.#tell({ ...(this.#told ?? drawn), baseFontSize })
  }

  #chosen(patch: MobileThemePreferencePatch): MobileThemePreferencePatch {
    this.#themeIds = resolveMobileThemeIds(patch)
    return patch
  }

  #tell(state: MobileThemeRuntimeState): void {
    createMobileThemeRuntimeOperations(this.#told, state).forEach(this.#outlets.carryOut)
    this.#told = state
  }
}
