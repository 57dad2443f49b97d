import "./global.css"
import { RegistryProvider } from "@effect/atom-react/RegistryContext"
import { StatusBar } from "expo-status-bar"
import { Text, View } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import { FirstOpening } from "./FirstOpening"
import { AlertHost } from "./platform/alerts"
import { SafeArea } from "./platform/safeArea"

export function RootApp() {
  return (
    <RegistryProvider>
      <GestureHandlerRootView style={{ flex: 1 }}>
        <SafeArea>
          <StatusBar style="auto" />
          <View className="flex-1 items-center justify-center bg-screen">
            <Text accessibilityRole="header" className="text-3xl font-semibold text-foreground">
              梧岚
            </Text>
            <FirstOpening />
          </View>
          <AlertHost />
        </SafeArea>
      </GestureHandlerRootView>
    </RegistryProvider>
  )
}
