/** The bar at the head of the main screens, which other pages line up with. */
export const TOP_BAR = { height: 44, sidePadding: 16, minTopInset: 26 } as const

/** Where the system reports no bar of its own, some air stays above. */
export const topBarTopInset = (safeTop: number): number => Math.max(safeTop, TOP_BAR.minTopInset)
