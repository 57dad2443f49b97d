// How the main tabs are framed: by a floating bar at the foot, by a strip in a broad margin that the system leaves at
// one side, or by a rail on the left. All lengths are layout points.

export interface SideInsets {
  readonly left: number
  readonly right: number
}

export interface Insets extends SideInsets {
  readonly top: number
  readonly bottom: number
}

/** A margin as broad as this has room for the tabs. */
export const SIDE_STRIP_MIN_INSET = 64

const TWO_PANE_MIN_CONTENT_WIDTH = 700

export type ShellLayout =
  | { readonly mode: "bottom-bar"; readonly panes: "single" }
  | {
      readonly mode: "side-strip"
      readonly edge: "left" | "right"
      readonly stripWidth: number
      readonly panes: "single" | "two"
    }

export const resolveShellLayout = (width: number, { left, right }: SideInsets): ShellLayout => {
  const stripWidth = Math.max(left, right)
  if (stripWidth < SIDE_STRIP_MIN_INSET) return { mode: "bottom-bar", panes: "single" }
  return {
    mode: "side-strip",
    edge: right >= left ? "right" : "left",
    stripWidth,
    panes: width - stripWidth >= TWO_PANE_MIN_CONTENT_WIDTH ? "two" : "single"
  }
}

export interface RailLayout {
  readonly railWidth: number
  readonly compact: boolean
}

const LEFT_RAIL = { width: 232, compactWidth: 78, minHeight: 600 } as const

/** The width of the list in the left one of two panes. */
export const twoPaneLeftWidth = (rail: RailLayout | null): number => (rail?.compact === false ? 380 : 360)

/** The rail that a window has room for. Null where it has none beside two panes, or is framed by a strip. */
export const resolveRailLayout = (width: number, height: number, insets: SideInsets): RailLayout | null => {
  if (Math.max(insets.left, insets.right) >= SIDE_STRIP_MIN_INSET || height < LEFT_RAIL.minHeight) return null
  if (width - LEFT_RAIL.width >= TWO_PANE_MIN_CONTENT_WIDTH)
    return { railWidth: LEFT_RAIL.width, compact: false }
  return width - LEFT_RAIL.compactWidth >= TWO_PANE_MIN_CONTENT_WIDTH
    ? { railWidth: LEFT_RAIL.compactWidth, compact: true }
    : null
}

/**
 * The insets that the tabs see. A rail counts as a margin, so that they lay themselves out as beside a strip: the
 * number of panes follows from these, and never from the window's own insets.
 */
export const contentInsets = <Given extends SideInsets>(insets: Given, rail: RailLayout | null): Given =>
  rail === null ? insets : { ...insets, left: insets.left + rail.railWidth }

export const GLASS_TAB_BAR = {
  sideMargin: 21,
  gap: 10,
  height: 62,
  maxWidth: 480,
  /** The space between the last row of a page and the bar. */
  contentBreathing: 24,
  minBottom: 12,
  /** How far the bar may sink into the system's margin at the foot. */
  safeAreaDiscount: 14
} as const

export const glassTabBarGeometry = (
  screenWidth: number,
  bottomInset: number,
  { left, right }: SideInsets = { left: 0, right: 0 }
) => {
  const { contentBreathing, height, maxWidth, minBottom, safeAreaDiscount, sideMargin } = GLASS_TAB_BAR
  const bottom = Math.max(bottomInset - safeAreaDiscount, minBottom)
  const usable = Math.max(0, screenWidth - left - right)
  const barWidth = Math.min(Math.max(0, usable - 2 * sideMargin), maxWidth)
  const centring = Math.max(0, (usable - barWidth) / 2)
  return {
    left: left + centring,
    right: right + centring,
    barWidth,
    bottom,
    bottomScrimHeight: bottom + safeAreaDiscount,
    contentBottomInset: height + bottom + contentBreathing
  }
}

const sideStripContentBottomInset = (bottomInset: number): number => bottomInset + 16

/** The height that a page of the main tabs keeps free below its last row. */
export const tabBarContentInset = (width: number, insets: Insets): number =>
  resolveShellLayout(width, insets).mode === "side-strip"
    ? sideStripContentBottomInset(insets.bottom)
    : glassTabBarGeometry(width, insets.bottom).contentBottomInset
