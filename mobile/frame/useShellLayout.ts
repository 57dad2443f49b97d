import { useWindowDimensions } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useWindowHeight } from "../theme/views/useWindowHeight"
import {
  contentInsets,
  type RailLayout,
  resolveRailLayout,
  resolveShellLayout,
  type ShellLayout,
  tabBarContentInset
} from "./shellLayout"

/** The frame as it is seen from where this is called: the main tabs count a rail as a margin. */
export const useShellLayout = (): ShellLayout =>
  resolveShellLayout(useWindowDimensions().width, useSafeAreaInsets())

/** The rail that this window has room for, also while a keyboard covers half of it. */
export const useWindowRail = (): RailLayout | null =>
  resolveRailLayout(useWindowDimensions().width, useWindowHeight(), useSafeAreaInsets())

/** How many panes the main tabs have in this window, for whoever stands outside them. */
export const useWindowPanes = (): ShellLayout["panes"] =>
  resolveShellLayout(useWindowDimensions().width, contentInsets(useSafeAreaInsets(), useWindowRail())).panes

/** What a page of the main tabs keeps free below its last row. */
export const useTabBarContentInset = (): number =>
  tabBarContentInset(useWindowDimensions().width, useSafeAreaInsets())
