import { type ComponentType, lazy } from "react"
import MainTabsRouteScreen from "./MainTabsRouteScreen"
import type { RouteName } from "./routes"

type ScreenModule = { readonly default: ComponentType }

/**
 * The screens of the app, one line each. They load when first opened, so that start-up does not grow with the app.
 * A route without a line shows that it is yet to come.
 */
const SCREENS: Partial<Readonly<Record<RouteName, () => Promise<ScreenModule>>>> = {
  Calculator: () => import("../calculators/screens/CalculatorListRouteScreen"),
  CalculatorScene: () => import("../calculators/screens/CalculatorSceneRouteScreen"),
  CalculatorResult: () => import("../calculators/screens/CalculatorResultRouteScreen"),
  Thread: () => import("../thread/ThreadRouteScreen"),
  Connections: () => import("../pairing/ConnectionsRouteScreen"),
  ConnectionsNew: () => import("../pairing/ConnectionsNewRouteScreen"),
  SettingsEnvironmentNew: () => import("../pairing/ConnectionsNewRouteScreen"),
  NotFound: () => import("./NotFoundScreen")
}

const coming = lazy(() => import("./ComingScreen"))

export const screenOf = (name: RouteName): ComponentType => {
  // The first screen comes with the app: React shows what stands in for a lazy one at least 300 ms.
  if (name === "MainTabs") return MainTabsRouteScreen
  const load = SCREENS[name]
  return load === undefined ? coming : lazy(load)
}
