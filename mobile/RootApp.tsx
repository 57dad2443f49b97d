import "./global.css"
import { RegistryProvider } from "@effect/atom-react/RegistryContext"
import { StatusBar } from "expo-status-bar"
import { Text, View } from "react-native"
import { GestureHandlerRootView } from "react-native-gesture-handler"
import { SafeAreaProvider } from "react-native-safe-area-context"

export function RootApp() {
  return (
    <RegistryProvider>
      <GestureHandlerRootView style={{ flex: 1 }}>
        <SafeAreaProvider>
          <StatusBar style="auto" />
          <View className="flex-1 items-center justify-center bg-screen">
            <Text className="text-3xl font-semibold text-wordmark">梧岚</Text>
          </View>
        </SafeAreaProvider>
      </GestureHandlerRootView>
    </RegistryProvider>
  )
}
