import { useState } from "react"
import { useWindowDimensions } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useIsWindowInUse } from "../theme/overlays/coveredScreens"
import { useWindowHeight } from "../theme/views/useWindowHeight"
import {
  contentInsets,
  type RailLayout,
  resolveRailLayout,
  resolveShellLayout,
  type ShellLayout,
  tabBarContentInset
} from "./shellLayout"

/**
 * The width of the window. It stays as it was while a sheet or a picture covers the screens: folding a foldable would
 * otherwise take away the pane that opened the sheet, and close the sheet too.
 */
const useUncoveredWidth = (): number => {
  const { width } = useWindowDimensions()
  const isWindowInUse = useIsWindowInUse()
  const [uncovered, setUncovered] = useState(width)
  if (!isWindowInUse && uncovered !== width) setUncovered(width)
  return isWindowInUse ? uncovered : width
}

/** The frame as it is seen from where this is called: the main tabs count a rail as a margin. */
export const useShellLayout = (): ShellLayout => resolveShellLayout(useUncoveredWidth(), useSafeAreaInsets())

/** The rail that this window has room for, also while a keyboard covers half of it. */
export const useWindowRail = (): RailLayout | null =>
  resolveRailLayout(useUncoveredWidth(), useWindowHeight(), useSafeAreaInsets())

/** How many panes the main tabs have in this window. For components outside the main tabs. */
export const useWindowPanes = (): ShellLayout["panes"] =>
  resolveShellLayout(useUncoveredWidth(), contentInsets(useSafeAreaInsets(), useWindowRail())).panes

/** The height that a page of the main tabs keeps free below its last row. */
export const useTabBarContentInset = (): number =>
  tabBarContentInset(useWindowDimensions().width, useSafeAreaInsets())
