import type { MenuActionItem } from "./menuActions"

export interface MenuIconColors {
  readonly icon: string
  readonly destructiveIcon: string
}

/** Gives every icon a colour, in submenus too, unless it has one. Only menus that the system draws need this. */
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
