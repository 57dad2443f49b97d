import { createNativeStackNavigator, type NativeStackNavigationOptions } from "@react-navigation/native-stack"
import { lazy, type ReactElement, Suspense } from "react"
import { View } from "react-native"
import type { Route } from "../theme/navigation/feature"
import { KeepsFocus } from "../theme/navigation/KeepsFocus"
import { OpenScreensContext } from "../theme/navigation/openScreens"
import type { ShownFirst } from "../theme/navigation/shownFirst"
import { loadedScreen } from "./loadedScreen"
import MainTabsRouteScreen from "./MainTabsRouteScreen"
import { shownByTabs } from "./navigation/besideTabs"
import { rememberSteps } from "./navigation/steps"
import { OpeningScreen } from "./OpeningScreen"
import { NEW_TASK_ROUTES, ROOT_ROUTES, type RouteTable, SETTINGS_ROUTES } from "./routes"
import { ScreenErrorBoundary } from "./ScreenErrorBoundary"
import { StackHeader } from "./StackHeader"
import { Workers } from "./Workers"
import { AdaptiveWorkspaceLayout, type WorkspaceProps } from "./workspace/AdaptiveWorkspaceLayout"
import { WORKSPACE } from "./workspace/workspaceKind"

const optionsOf = ({ presentation, title }: Route): NativeStackNavigationOptions => ({
  headerShown: title !== undefined,
  ...(title !== undefined && { title }),
  ...(presentation && { presentation })
})

interface Given {
  readonly route: { readonly params?: { readonly shownFirst?: ShownFirst } }
}

const opening = {
  draw: ({ route }: Given) => <OpeningScreen shownFirst={route.params?.shownFirst} />,
  comesFirst: ({ route }: Given) => route.params?.shownFirst !== undefined
}

const screensFrom = (routes: RouteTable) =>
  Object.fromEntries(
    Object.entries(routes).flatMap(([name, route]) =>
      route.screen === undefined
        ? []
        : [
            [
              name,
              {
                screen: loadedScreen<Given>(route.screen, route.title === undefined ? opening : undefined),
                options: optionsOf(route),
                initialParams: route.given,
                linking: route.path
              }
            ]
          ]
    )
  )

/** While more of a screen's code loads, its background is shown. */
const screenLayout = ({ children }: { readonly children: ReactElement }) => (
  <ScreenErrorBoundary>
    <KeepsFocus>
      <Suspense fallback={<View className="flex-1 bg-screen" />}>{children}</Suspense>
    </KeepsFocus>
  </ScreenErrorBoundary>
)

const WorkspaceScreen = lazy(() => import("./workspace/WorkspaceScreen"))

const rootScreenLayout =
  WORKSPACE === "split"
    ? ({ children, route }: { readonly children: ReactElement; readonly route: { readonly name: string } }) =>
        screenLayout({ children: <WorkspaceScreen name={route.name}>{children}</WorkspaceScreen> })
    : screenLayout

const stackDefaults = {
  screenOptions: { header: StackHeader },
  screenLayout
} as const

const SettingsContent = createNativeStackNavigator({
  ...stackDefaults,
  initialRouteName: "Settings",
  screens: screensFrom(SETTINGS_ROUTES)
})

const SettingsSheet = createNativeStackNavigator({
  screenOptions: { headerShown: false },
  screens: { SettingsContent: { screen: SettingsContent, linking: "" } }
})

const NewTaskSheet = createNativeStackNavigator({
  ...stackDefaults,
  initialRouteName: "NewTask",
  screens: screensFrom(NEW_TASK_ROUTES)
})

const card = { headerShown: false, presentation: "card", gestureEnabled: true } as const

function RootStackLayout({ children, navigation, state }: WorkspaceProps) {
  return (
    <OpenScreensContext value={state.routes.map(({ key }) => key).join("|")}>
      <Workers />
      <AdaptiveWorkspaceLayout navigation={navigation} state={state}>
        {children}
      </AdaptiveWorkspaceLayout>
    </OpenScreensContext>
  )
}

/** The one stack of the signed-in app. */
export const RootStack = createNativeStackNavigator({
  ...stackDefaults,
  screenLayout: rootScreenLayout,
  layout: RootStackLayout,
  UNSTABLE_router: rememberSteps({ MainTabs: shownByTabs }),
  initialRouteName: "MainTabs",
  screens: {
    ...screensFrom(ROOT_ROUTES),
    MainTabs: { screen: MainTabsRouteScreen, options: { headerShown: false }, linking: "" },
    SettingsSheet: { screen: SettingsSheet, linking: "settings", options: card },
    NewTaskSheet: { screen: NewTaskSheet, linking: "new", options: card }
  }
})
