/** The nine text sizes of the app at the default base size. A class names them as in "text-sm". */
const MOBILE_TYPOGRAPHY = {
  micro: { fontSize: 11, lineHeight: 14 },
  caption: { fontSize: 12, lineHeight: 16 },
  label: { fontSize: 13, lineHeight: 17 },
  footnote: { fontSize: 14, lineHeight: 19 },
  body: { fontSize: 16, lineHeight: 23 },
  headline: { fontSize: 18, lineHeight: 23 },
  title: { fontSize: 21, lineHeight: 28 },
  largeTitle: { fontSize: 26, lineHeight: 32 },
  display: { fontSize: 30, lineHeight: 36 }
} as const

type TypographyRole = keyof typeof MOBILE_TYPOGRAPHY

/** The user chooses the size of body text; everything else grows and shrinks with it. */
export const DEFAULT_BASE_FONT_SIZE = MOBILE_TYPOGRAPHY.body.fontSize
export const MIN_BASE_FONT_SIZE = 11
export const MAX_BASE_FONT_SIZE = 22
export const BASE_FONT_SIZE_STEP = 1

export const normalizeBaseFontSize = (value: unknown): number =>
  typeof value === "number" && Number.isFinite(value)
    ? Math.min(MAX_BASE_FONT_SIZE, Math.max(MIN_BASE_FONT_SIZE, Math.round(value)))
    : DEFAULT_BASE_FONT_SIZE

const scaled = (size: number, baseFontSize: unknown, smallest: number): number =>
  Math.max(smallest, Math.round((size * normalizeBaseFontSize(baseFontSize)) / DEFAULT_BASE_FONT_SIZE))

const scaledTypographyLineHeight = (style: { readonly lineHeight: number }, baseFontSize: unknown): number =>
  scaled(style.lineHeight, baseFontSize, 10)

const TEXT_SCALE_NAMES = {
  micro: "3xs",
  caption: "2xs",
  label: "xs",
  footnote: "sm",
  body: "base",
  headline: "lg",
  title: "xl",
  largeTitle: "2xl",
  display: "3xl"
} as const satisfies Record<TypographyRole, string>

type TextVariableName = `--text-${(typeof TEXT_SCALE_NAMES)[TypographyRole]}`
export type TextScaleVariables = Readonly<
  Record<TextVariableName | `${TextVariableName}--line-height`, number>
>

/** The values behind the classes "text-3xs" to "text-3xl". */
export const resolveTextScaleVariables = (baseFontSize: unknown): TextScaleVariables => {
  const variables: Record<string, number> = {}
  for (const role of Object.keys(MOBILE_TYPOGRAPHY) as ReadonlyArray<TypographyRole>) {
    const style = MOBILE_TYPOGRAPHY[role]
    const name = `--text-${TEXT_SCALE_NAMES[role]}`
    variables[name] = scaled(style.fontSize, baseFontSize, 8)
    variables[`${name}--line-height`] = scaledTypographyLineHeight(style, baseFontSize)
  }
  return variables as TextScaleVariables
}

export interface AppearanceSettings {
  readonly baseFontSize: number
}

/** The text size that the user chose. Older installations stored it as `markdownFontSize`. */
export const resolveAppearancePreferences = (
  preferences: { readonly baseFontSize?: unknown; readonly markdownFontSize?: unknown } | null
): AppearanceSettings => ({
  baseFontSize: normalizeBaseFontSize(preferences?.baseFontSize ?? preferences?.markdownFontSize)
})

/** Long answers are set one unit larger than the interface around them. */
export const resolveMarkdownFontSizes = (baseFontSize: unknown) => {
  const m = normalizeBaseFontSize(baseFontSize) + 1
  const sized = (size: number, smallest: number) =>
    Math.max(smallest, Math.round((size * m) / DEFAULT_BASE_FONT_SIZE))
  const smallHeading = sized(15, 12)
  const codeBlockFontSize = sized(13, 10)
  return {
    s: sized(14, 10),
    m,
    h1: sized(21, 16),
    h2: sized(19, 14),
    h3: sized(17, 13),
    h4: smallHeading,
    h5: smallHeading,
    h6: smallHeading,
    bodyLineHeight: Math.max(18, Math.round((m * 27) / 17)),
    codeBlockFontSize,
    codeBlockLineHeight: codeBlockFontSize + 6
  }
}

export const resolveNativeMarkdownTypography = (baseFontSize: unknown) => {
  const { m, bodyLineHeight, h1, h2, h3, h4, h5, h6 } = resolveMarkdownFontSizes(baseFontSize)
  return { fontSize: m, lineHeight: bodyLineHeight, headingFontSizes: [h1, h2, h3, h4, h5, h6] }
}
