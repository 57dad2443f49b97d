import {
  NavigationContext,
  NavigationRouteContext,
  useFocusEffect,
  useNavigation,
  useRoute
} from "@react-navigation/native"
import { type ReactNode, useCallback } from "react"
import { useAdaptiveWorkspaceLayout } from "./adaptiveWorkspace"
import type { AuxiliaryPaneRole } from "./paneGeometry"

/** Says what the third pane is for while this screen is the one that is looked at. */
export const useAdaptiveWorkspacePaneRole = (role: AuxiliaryPaneRole): void => {
  const { activateAuxiliaryPaneRole } = useAdaptiveWorkspaceLayout()
  useFocusEffect(useCallback(() => activateAuxiliaryPaneRole(role), [activateAuxiliaryPaneRole, role]))
}

/**
 * Fills the third pane while this screen is the one that is looked at. What is drawn there belongs to this screen: it
 * navigates from here. Give the same function each time, or the pane starts anew.
 */
export const useRegisterWorkspaceInspector = (render: (() => ReactNode) | null): void => {
  const { registerWorkspaceInspector } = useAdaptiveWorkspaceLayout()
  const navigation = useNavigation()
  const route = useRoute()
  useFocusEffect(
    useCallback(() => {
      if (render === null) return undefined
      return registerWorkspaceInspector(() => (
        <NavigationContext value={navigation as never}>
          <NavigationRouteContext value={route}>{render()}</NavigationRouteContext>
        </NavigationContext>
      ))
    }, [navigation, registerWorkspaceInspector, render, route])
  )
}
