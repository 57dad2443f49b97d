import { NavigationRouteContext } from "@react-navigation/native"
import { createContext, use } from "react"
import type { HeaderAction } from "./besideList"

interface ShownRoute {
  readonly key: string
  readonly name: string
  readonly params?: object | undefined
}

/**
 * Set around screens that have a sidebar. Where it gives a button, the screen can be chosen in that sidebar: its header then
 * shows this button in place of the way back.
 */
export const SidebarButtonContext = createContext<((route: ShownRoute) => HeaderAction | null) | null>(null)

export const useSidebarButton = (): HeaderAction | null => {
  const buttonFor = use(SidebarButtonContext)
  if (buttonFor === null) return null
  const route = use(NavigationRouteContext)
  return route === undefined ? null : buttonFor(route)
}
