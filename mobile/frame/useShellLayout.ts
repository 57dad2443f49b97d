import { useWindowDimensions } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { resolveShellLayout, type ShellLayout, tabBarContentInset } from "./shellLayout"

/** The frame as it is seen from where this is called: the main tabs count a rail as a margin. */
export const useShellLayout = (): ShellLayout =>
  resolveShellLayout(useWindowDimensions().width, useSafeAreaInsets())

/** What a page of the main tabs keeps free below its last row. */
export const useTabBarContentInset = (): number =>
  tabBarContentInset(useWindowDimensions().width, useSafeAreaInsets())
