import type { ComponentProps } from "react"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { useIsLow } from "../toolbar/useIsLow"
import { ComposerEditor } from "./ComposerEditor"

/** At the default text size; it grows with that. */
const COMPOSER_TEXT_SIZE = 17
const COMPOSER_TEXT_LINE_HEIGHT = 24

const COMPOSER_EDITOR_VERTICAL_PADDING = 3

interface LeastHeight {
  /** Counts only where there is room. In a low window an empty field is one line high. */
  readonly minHeight: number
}

/** The text size of a composer's field, and its height while it is empty. */
export const useFieldSize = ({ minHeight }: LeastHeight) => {
  const scale = useAppearancePreferences().appearance.baseFontSize / 16
  const lineHeight = Math.round(COMPOSER_TEXT_LINE_HEIGHT * scale)
  const oneLine = lineHeight + 2 * COMPOSER_EDITOR_VERTICAL_PADDING
  return {
    fontSize: Math.round(COMPOSER_TEXT_SIZE * scale),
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
  return (
    <ComposerEditor
      {...field}
      {...useFieldSize({ minHeight })}
      contentInsetVertical={COMPOSER_EDITOR_VERTICAL_PADDING}
    />
  )
}
