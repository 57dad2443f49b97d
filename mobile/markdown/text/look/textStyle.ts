import { useMemo } from "react"
import {
  type DrawnColors,
  useAppearancePreferences,
  useUniwindTheme
} from "../../../theme/appearance/appearance"
import { resolveNativeMarkdownTypography } from "../../../theme/appearance/fontScale"

/** Colours and sizes of a markdown text. */
export interface NativeMarkdownTextStyle {
  readonly color: string
  readonly strongColor: string
  /** The marks of lists, the name of a code's language, what stands under a picture. */
  readonly mutedColor: string
  readonly citationColor: string
  readonly linkColor: string
  readonly inlineCodeColor: string
  readonly codeColor: string
  readonly codeBackgroundColor: string
  readonly codeBlockBackgroundColor: string
  readonly fileTextColor: string
  readonly skillTextColor: string
  readonly quoteMarkerColor: string
  readonly dividerColor: string
  readonly fontSize: number
  readonly lineHeight: number
  /** The sizes of headings, from the first level on. */
  readonly headingFontSizes: ReadonlyArray<number>
  /** The typeface, if it isn't the system's. */
  readonly fontFamily?: string | undefined
}

export interface MarkdownBaseStyles {
  readonly assistant: NativeMarkdownTextStyle
  readonly user: NativeMarkdownTextStyle
}

const baseStyles = (colors: DrawnColors, baseFontSize: number): MarkdownBaseStyles => {
  const typography = resolveNativeMarkdownTypography(baseFontSize)
  const own = colors["--color-user-bubble-foreground"]
  return {
    assistant: {
      ...typography,
      color: colors["--color-md-body"],
      strongColor: colors["--color-md-strong"],
      mutedColor: colors["--color-md-body"],
      citationColor: colors["--color-foreground-muted"],
      linkColor: colors["--color-md-link"],
      inlineCodeColor: colors["--color-md-inline-code"],
      codeColor: colors["--color-md-code-text"],
      codeBackgroundColor: colors["--color-md-code-bg"],
      codeBlockBackgroundColor: colors["--color-md-code-bg"],
      fileTextColor: colors["--color-md-code-text"],
      skillTextColor: colors["--color-inline-skill-foreground"],
      quoteMarkerColor: colors["--color-md-blockquote-border"],
      dividerColor: colors["--color-md-hr"]
    },
    user: {
      ...typography,
      color: own,
      strongColor: own,
      mutedColor: own,
      citationColor: own,
      linkColor: own,
      inlineCodeColor: colors["--color-md-user-code-text"],
      codeColor: colors["--color-md-user-code-text"],
      codeBackgroundColor: colors["--color-md-user-code-bg"],
      codeBlockBackgroundColor: colors["--color-md-user-fence-bg"],
      fileTextColor: own,
      skillTextColor: colors["--color-user-bubble-skill-foreground"],
      quoteMarkerColor: own,
      dividerColor: colors["--color-md-hr"]
    }
  }
}

/** The looks of an agent's text and of the user's. They stay the same objects until the look of the app changes. */
export const useMarkdownBaseStyles = (): MarkdownBaseStyles => {
  const colors = useUniwindTheme()
  const { baseFontSize } = useAppearancePreferences().appearance
  return useMemo(() => baseStyles(colors, baseFontSize), [colors, baseFontSize])
}
