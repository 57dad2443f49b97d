import { resolveTextScaleVariables } from "../../theme/appearance/fontScale"

// How a conversation is measured beside other panes. All lengths are layout points.

/** The height of every row of a work log at the usual text size. */
const THREAD_WORK_ROW_MIN_HEIGHT = 28

const lengthOr0 = (value: number) => (Number.isFinite(value) ? Math.max(0, value) : 0)

/** The free space on each side of a column in the middle of a pane. */
export const deriveCenteredContentHorizontalPadding = ({
  maxContentWidth,
  minimumPadding,
  viewportWidth
}: {
  readonly viewportWidth: number
  /** The greatest width of the column. Null for a column that takes all the width. */
  readonly maxContentWidth: number | null
  readonly minimumPadding: number
}): number => {
  const spare =
    maxContentWidth !== null && maxContentWidth > 0 && Number.isFinite(maxContentWidth)
      ? Math.max(0, lengthOr0(viewportWidth) - maxContentWidth)
      : 0
  return lengthOr0(minimumPadding) + spare / 2
}

/** The room that a list keeps free for what lies over its end. Undefined where the system itself does so. */
export const deriveThreadFeedInitialContentInset = ({
  bottomContentInset,
  platform,
  usesNativeAutomaticInsets
}: {
  readonly platform: "android" | "ios"
  readonly usesNativeAutomaticInsets: boolean
  readonly bottomContentInset: number
}): { readonly bottom: number } | undefined =>
  platform === "android" && !usesNativeAutomaticInsets ? { bottom: lengthOr0(bottomContentInset) } : undefined

interface ThreadWorkLogSizing {
  /** Changes whenever the rows have to be measured again. */
  readonly textSizeKey: string
  readonly estimatedRowHeight: number
  /** Missing where larger letters make some rows higher than others. */
  readonly fixedRowHeight?: number
}

export const deriveThreadWorkLogSizing = ({
  baseFontSize,
  fontScale
}: {
  /** The text size chosen in the app. */
  readonly baseFontSize: number
  /** The factor chosen in the phone's settings for the texts of all apps. */
  readonly fontScale: number
}): ThreadWorkLogSizing => {
  const lineHeight = resolveTextScaleVariables(baseFontSize)["--text-sm--line-height"]
  return {
    textSizeKey: `${baseFontSize}:${fontScale}`,
    estimatedRowHeight: Math.max(THREAD_WORK_ROW_MIN_HEIGHT, Math.ceil(lineHeight * fontScale)),
    ...(fontScale <= 1 &&
      lineHeight <= THREAD_WORK_ROW_MIN_HEIGHT && { fixedRowHeight: THREAD_WORK_ROW_MIN_HEIGHT })
  }
}
