import type { NavigationState } from "@react-navigation/native"
import type { ReactNode } from "react"
import { useAdaptiveWorkspaceLayout } from "../../frame/workspace/adaptiveWorkspace"
import { useWorkspaceDrawer } from "../../frame/workspace/workspaceDrawer"
import { SidebarButtonContext } from "../../theme/navigation/sidebarButton"
import { isPlaceOfDrawer } from "../navigation/drawerRoutes"

/** Gives the screens that were opened from the drawer a button that opens it again. */
export function SidebarButton({
  children,
  routes
}: {
  /** All open screens. */
  readonly routes: NavigationState["routes"]
  readonly children: ReactNode
}) {
  const { available, toggle } = useWorkspaceDrawer()
  const { usesSplitView } = useAdaptiveWorkspaceLayout().layout
  const button = { accessibilityLabel: "打开侧栏", icon: "line.3.horizontal", onPress: toggle } as const
  const buttonFor = ({ key, ...route }: NavigationState["routes"][number]) => {
    const below = routes[routes.findIndex((each) => each.key === key) - 1]?.name
    return isPlaceOfDrawer(route, { below, usesSplitView }) ? button : null
  }
  return <SidebarButtonContext value={available ? buttonFor : null}>{children}</SidebarButtonContext>
}
