/** The bar at the head of the main screens, which other pages line up with. In layout points. */
export const TOP_BAR = {
  height: 44,
  gap: 2,
  sidePadding: 16,
  minTopInset: 26,
  maxContentWidth: 560,
  maxPageWidth: 600,
  /** The height of the strip below the solid part, where the page shows through more and more. */
  scrimExtra: 20,
  /** A page that moved less counts as unmoved. */
  scrollThreshold: 4
} as const

/** The line height of Chinese text, in parts of its size. */
const LINE = 1.45

/** How far the system may enlarge a title of this size, before the bar cuts it off. */
export const barTitleGrowth = (fontSize: number): number => TOP_BAR.height / (fontSize * LINE)

/** The space above the bar. Some of it stays even where the system reports no status bar. */
export const topBarTopInset = (topInset: number): number => Math.max(topInset, TOP_BAR.minTopInset)

/** The height of the bar with all above it: a page begins below. */
export const topBarSolidHeight = (topInset: number): number =>
  topBarTopInset(topInset) + TOP_BAR.height + TOP_BAR.gap
