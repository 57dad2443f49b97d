import "./global.css"
import { RegistryContext } from "@effect/atom-react/RegistryContext"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { StatusBar } from "expo-status-bar"
import { lazy, Suspense } from "react"
import { Text, View } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import { FirstOpening } from "./FirstOpening"
import { AlertHost } from "./platform/alerts"
import { SafeArea } from "./platform/safeArea"
import { AppearancePreferencesProvider } from "./theme/AppearanceProvider"
import { AppLayers } from "./theme/overlays/AppLayers"

/** "?gallery" in the address shows every view of the kit, for whoever draws or checks them. */
const Gallery =
  process.env.EXPO_OS === "web" && new URLSearchParams(window.location.search).has("gallery")
    ? lazy(() => import("./theme/gallery/GalleryScreen"))
    : null

export function RootApp() {
  return (
    <RegistryContext value={appAtomRegistry}>
      <AppearancePreferencesProvider>
        <GestureHandlerRootView style={{ flex: 1 }}>
          <SafeArea>
            <StatusBar style="auto" />
            <AppLayers>
              {Gallery ? (
                <Suspense>
                  <Gallery />
                </Suspense>
              ) : (
                <View className="flex-1 items-center justify-center bg-screen">
                  <Text accessibilityRole="header" className="text-3xl font-semibold text-foreground">
                    梧岚
                  </Text>
                  <FirstOpening />
                </View>
              )}
            </AppLayers>
            <AlertHost />
          </SafeArea>
        </GestureHandlerRootView>
      </AppearancePreferencesProvider>
    </RegistryContext>
  )
}
