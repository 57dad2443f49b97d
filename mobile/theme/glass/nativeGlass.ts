import type { ReactElement } from "react"
import type { SymbolName } from "../icons/symbolIcons"

/** Whether the system draws header bars and controls of glass itself. Neither Android nor a browser does. */
export const NATIVE_LIQUID_GLASS_SUPPORTED: boolean = false

export const NATIVE_MAIL_SEARCH_TOOLBAR_SUPPORTED = NATIVE_LIQUID_GLASS_SUPPORTED

/** The height that a screen keeps free at its top, under the system's own search bar. */
export const NATIVE_MAIL_SEARCH_TOOLBAR_CONTENT_INSET = 56

interface NativeGlass {
  readonly glassEffect: boolean
  readonly hidesSharedBackground: boolean
  /** True for an item that lies on one piece of glass with its neighbours. */
  readonly sharesBackground: boolean
  readonly variant: string
  readonly width?: number
}

/** What a screen puts into a header bar that the system draws. */
export type NativeHeaderItem = Partial<NativeGlass> & {
  readonly identifier?: string
  readonly icon?: { readonly name: SymbolName; readonly type: "sfSymbol" }
  readonly label?: string
  readonly accessibilityLabel?: string
  readonly onPress?: () => void
} & (
    | { readonly type: "button" }
    | { readonly type: "custom"; readonly element: ReactElement }
    | { readonly type: "spacing"; readonly spacing: number }
  )

type GlassOverrides = Partial<Pick<NativeGlass, "hidesSharedBackground" | "sharesBackground" | "width">>

/** Fills in the defaults: an item has no glass of its own, and shares its background with its neighbours. */
export const withNativeGlassHeaderItem = <Item extends NativeHeaderItem>(
  item: Item,
  overrides: GlassOverrides = {}
): Item & NativeGlass => ({
  glassEffect: false,
  hidesSharedBackground: false,
  sharesBackground: true,
  variant: "plain",
  ...item,
  ...overrides
})

export const createNativeMailSearchToolbarItem = <Options extends object>(options: Options) => ({
  placeholder: "搜索",
  ...options,
  type: "mailSearchToolbar" as const,
  useFallbackSearchField: true
})
