import { scaledTypographyLineHeight } from "../../theme/fontScale"
import { MOBILE_TYPOGRAPHY } from "../../theme/fontScale"

/** Conversations beside a list. */
export const CHAT_CONTENT_MAX_WIDTH = 960
/** Whatever stands alone, as wide as a line of text is read with ease. */
export const SINGLE_COLUMN_MAX_WIDTH = 560
export const THREAD_WORK_ROW_MIN_HEIGHT = 28

const lengthOr0 = (value: number) => (Number.isFinite(value) ? Math.max(0, value) : 0)

/** What stays free at either side, so that content of a bounded width stands in the middle. */
export const deriveCenteredContentHorizontalPadding = ({
  maxContentWidth,
  minimumPadding,
  viewportWidth
}: {
  readonly viewportWidth: number
  readonly maxContentWidth: number | null
  readonly minimumPadding: number
}): number => {
  const minimum = lengthOr0(minimumPadding)
  const most = lengthOr0(maxContentWidth ?? 0)
  return most === 0 ? minimum : minimum + Math.max(0, (lengthOr0(viewportWidth) - most) / 2)
}

/** Where the system makes no room for the composer by itself, the feed begins with some. */
export const deriveThreadFeedInitialContentInset = ({
  bottomContentInset,
  platform,
  usesNativeAutomaticInsets
}: {
  readonly platform: "android" | "ios"
  readonly usesNativeAutomaticInsets: boolean
  readonly bottomContentInset: number
}): { readonly bottom: number } | undefined =>
  platform === "android" && !usesNativeAutomaticInsets
    ? { bottom: Math.max(0, bottomContentInset) }
    : undefined

export const deriveThreadWorkLogSizing = ({
  baseFontSize,
  fontScale
}: {
  readonly baseFontSize: number
  readonly fontScale: number
}): {
  /** Changes with the text's size: what was measured before it holds no longer. */
  readonly textSizeKey: string
  readonly estimatedRowHeight: number
  /** Absent where rows have to be measured. */
  readonly fixedRowHeight?: number
} => {
  const lineHeight = scaledTypographyLineHeight(MOBILE_TYPOGRAPHY.footnote, baseFontSize)
  return {
    textSizeKey: `${baseFontSize}:${fontScale}`,
    estimatedRowHeight: Math.max(THREAD_WORK_ROW_MIN_HEIGHT, Math.ceil(lineHeight * fontScale)),
    ...(fontScale <= 1 &&
      lineHeight <= THREAD_WORK_ROW_MIN_HEIGHT && { fixedRowHeight: THREAD_WORK_ROW_MIN_HEIGHT })
  }
}
