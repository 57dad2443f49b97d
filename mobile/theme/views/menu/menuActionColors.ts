import type { MenuActionItem } from "./menuActions"

export interface MenuIconColors {
  readonly icon: string
  readonly destructiveIcon: string
}

/** For menus that the system draws: every icon gets its colour, in submenus too, unless it has one. */
export const withMenuActionIconColors = (
  actions: ReadonlyArray<MenuActionItem>,
  colors: MenuIconColors
): ReadonlyArray<MenuActionItem> =>
  actions.map((action) => ({
    ...action,
    ...(action.image !== undefined && {
      imageColor: action.imageColor ?? (action.attributes?.destructive ? colors.destructiveIcon : colors.icon)
    }),
    ...(action.subactions && { subactions: withMenuActionIconColors(action.subactions, colors) })
  }))
