import { requireOptionalNativeModule } from "expo"

/** The picture that covers the app from its start until it has something to show. */
export interface SplashScreen {
  /** Call it before anything is drawn, even an empty page. Otherwise the system takes the picture away at that moment. */
  readonly keep: () => Promise<void>
  readonly hide: () => Promise<void>
}

/** The native part of expo-splash-screen. Importing the library itself would delay the first picture. */
const splash = requireOptionalNativeModule<{
  readonly preventAutoHideAsync: () => Promise<boolean>
  readonly hideAsync: () => Promise<void>
}>("ExpoSplashScreen")

export const splashScreen: SplashScreen = {
  keep: async () => void (await splash?.preventAutoHideAsync()),
  hide: async () => splash?.hideAsync()
}
