import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { BASE_FONT_SIZE_STEP, MAX_BASE_FONT_SIZE, MIN_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import type { StepSliderInput } from "./useStepSlider"

/** The text size of the app, for a slider that changes it. */
export const useFontSizeSlider = (): StepSliderInput => {
  const { appearance, isReady, setBaseFontSize } = useAppearancePreferences()
  return {
    min: MIN_BASE_FONT_SIZE,
    max: MAX_BASE_FONT_SIZE,
    step: BASE_FONT_SIZE_STEP,
    value: appearance.baseFontSize,
    onChange: setBaseFontSize,
    disabled: !isReady
  }
}
