/** Whether the system itself draws header bars and their controls as glass. Android does not. */
export const NATIVE_LIQUID_GLASS_SUPPORTED: boolean = false
export const NATIVE_MAIL_SEARCH_TOOLBAR_SUPPORTED: boolean = NATIVE_LIQUID_GLASS_SUPPORTED

/** What a screen keeps free at its top under the system's search toolbar. */
export const NATIVE_MAIL_SEARCH_TOOLBAR_CONTENT_INSET = 56

interface Glass {
  readonly glassEffect?: boolean | undefined
  readonly hidesSharedBackground?: boolean | undefined
  readonly sharesBackground?: boolean | undefined
  readonly variant?: string | undefined
  readonly width?: number | undefined
}

export const withNativeGlassHeaderItem = <Item extends Glass>(
  item: Item,
  overrides: Pick<Glass, "sharesBackground" | "hidesSharedBackground" | "width"> = {}
) => ({
  ...item,
  glassEffect: item.glassEffect ?? false,
  hidesSharedBackground: overrides.hidesSharedBackground ?? item.hidesSharedBackground ?? false,
  sharesBackground: overrides.sharesBackground ?? item.sharesBackground ?? true,
  variant: item.variant ?? "plain",
  width: overrides.width ?? item.width
})

export const createNativeMailSearchToolbarItem = <Options extends object>(options: Options) => ({
  placeholder: "搜索",
  ...options,
  type: "mailSearchToolbar" as const,
  useFallbackSearchField: true as const
})
