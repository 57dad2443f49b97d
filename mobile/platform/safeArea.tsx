import type { ComponentType, ReactNode } from "react"
import { SafeAreaProvider } from "react-native-safe-area-context"

export { useSafeAreaInsets } from "react-native-safe-area-context"

/** Tells everything inside how much of each edge the system's bars and the camera take. */
export const SafeArea: ComponentType<{ readonly children: ReactNode }> = SafeAreaProvider
