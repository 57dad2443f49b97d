import type { SymbolName } from "../../icons/symbolIcons"

/** One entry of a menu. */
export interface MenuActionItem {
  /** What a press reports. Without one a press only closes the menu. */
  readonly id?: string | undefined
  readonly title: string
  readonly subtitle?: string | undefined
  readonly image?: SymbolName | undefined
  /** The icon's colour in menus that the system draws. The app's own menus follow the theme. */
  readonly imageColor?: string | undefined
  readonly state?: "on" | "off" | undefined
  readonly attributes?:
    | {
        readonly destructive?: boolean | undefined
        readonly disabled?: boolean | undefined
        readonly hidden?: boolean | undefined
      }
    | undefined
  /** A list with entries turns this one into a submenu. */
  readonly subactions?: ReadonlyArray<MenuActionItem> | undefined
}

export interface MenuPressEvent {
  readonly nativeEvent: { readonly event: string }
}

export const opensSubmenu = (action: MenuActionItem): boolean => (action.subactions?.length ?? 0) > 0

export const menuActionKey = ({ id, title }: MenuActionItem): string => id ?? title

/** The entries that the menu shows after those of `path` were entered, as far as these are still there. */
export const menuLevel = (actions: ReadonlyArray<MenuActionItem>, path: ReadonlyArray<string>) => {
  let parent: MenuActionItem | null = null
  let entries = actions
  for (const key of path) {
    const entered = entries.find((action) => menuActionKey(action) === key && opensSubmenu(action))
    if (!entered) break
    parent = entered
    entries = entered.subactions ?? []
  }
  return { parent, entries: entries.filter((action) => !action.attributes?.hidden) }
}
