import type { ComponentProps } from "react"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { useIsLow } from "../toolbar/useIsLow"
import { ComposerEditor } from "./ComposerEditor"

/** At the default text size; it grows with that. */
const FONT_SIZE = 17
const LINE_HEIGHT = 24

const INSET = 3

/** The field of a composer for agents. It is as high as its text, and gets lower where there is no room for that. */
export function ComposerField({
  minHeight,
  ...field
}: Omit<ComponentProps<typeof ComposerEditor>, "fontSize" | "lineHeight" | "contentInsetVertical"> & {
  /** Where there is room. One line stays in any case. */
  readonly minHeight: number
}) {
  const scale = useAppearancePreferences().appearance.baseFontSize / 16
  const lineHeight = Math.round(LINE_HEIGHT * scale)
  const isLow = useIsLow()
  return (
    <ComposerEditor
      {...field}
      fontSize={Math.round(FONT_SIZE * scale)}
      lineHeight={lineHeight}
      contentInsetVertical={INSET}
      minHeight={isLow ? lineHeight + 2 * INSET : minHeight}
    />
  )
}
