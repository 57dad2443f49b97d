import { createNativeStackNavigator, type NativeStackNavigationOptions } from "@react-navigation/native-stack"
import type { NavigationState } from "@react-navigation/native"
import { type ReactElement, type ReactNode, Suspense } from "react"
import { View } from "react-native"
import {
  NEW_TASK_ROUTES,
  ROOT_ROUTES,
  type RouteDescription,
  type RouteName,
  SETTINGS_ROUTES
} from "./routes"
import { useFollowComputerNames } from "../pairing/computerNameFollower"
import { useStaleComputerPromptWorker } from "../pairing/useStaleComputerPromptWorker"
import { ScreenErrorBoundary } from "./ScreenErrorBoundary"
import { screenOf } from "./screens"
import { StackHeader } from "./StackHeader"

const optionsOf = ({ isRoot, presentation, title }: RouteDescription): NativeStackNavigationOptions => ({
  headerShown: title !== undefined,
  ...(title !== undefined && { title }),
  ...(isRoot && { headerBackVisible: false }),
  ...(presentation && { presentation })
})

const screensFrom = <Routes extends Readonly<Record<string, RouteDescription>>>(routes: Routes) =>
  Object.fromEntries(
    Object.entries<RouteDescription>(routes).map(([name, route]) => [
      name,
      { screen: screenOf(name as RouteName), options: optionsOf(route), linking: route.path ?? null }
    ])
  )

/** What a screen's code takes to load is short, and shows the screen's own background. */
const screenLayout = ({ children }: { readonly children: ReactElement }) => (
  <ScreenErrorBoundary>
    <Suspense fallback={<View className="flex-1 bg-screen" />}>{children}</Suspense>
  </ScreenErrorBoundary>
)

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

/** What has to run for as long as someone is signed in. */
function RootStackLayout({
  children,
  state
}: {
  readonly children: ReactNode
  readonly state: NavigationState
}) {
  useFollowComputerNames()
  useStaleComputerPromptWorker(state.routes.map(({ key }) => key).join("|"))
  return <>{children}</>
}

/** The one stack of the signed-in app. */
export const RootStack = createNativeStackNavigator({
  ...stackDefaults,
  layout: RootStackLayout,
  initialRouteName: "MainTabs",
  screens: {
    ...screensFrom(ROOT_ROUTES),
    SettingsSheet: { screen: SettingsSheet, linking: "settings", options: card },
    NewTaskSheet: { screen: NewTaskSheet, linking: "new", options: card }
  }
})
