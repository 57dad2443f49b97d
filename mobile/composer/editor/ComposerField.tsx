import type { ComponentProps } from "react"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { useIsLow } from "../toolbar/useIsLow"
import { ComposerEditor } from "./ComposerEditor"

/** At the default text size; it grows with that. */
const FONT_SIZE = 17
const LINE_HEIGHT = 24

const INSET = 3

interface LeastHeight {
  /** Where there is room. One line stays in any case. */
  readonly minHeight: number
}

/** Of an empty field. */
export const useFieldSize = ({ minHeight }: LeastHeight) => {
  const scale = useAppearancePreferences().appearance.baseFontSize / 16
  const lineHeight = Math.round(LINE_HEIGHT * scale)
  const oneLine = lineHeight + 2 * INSET
  return {
    fontSize: Math.round(FONT_SIZE * scale),
    lineHeight,
    minHeight: useIsLow() ? oneLine : Math.max(minHeight, oneLine)
  }
}

/** The field of a composer for agents. It is as high as its text, and gets lower where there is no room for that. */
export function ComposerField({
  minHeight,
  ...field
}: Omit<ComponentProps<typeof ComposerEditor>, "fontSize" | "lineHeight" | "contentInsetVertical"> &
  LeastHeight) {
  return <ComposerEditor {...field} {...useFieldSize({ minHeight })} contentInsetVertical={INSET} />
}
