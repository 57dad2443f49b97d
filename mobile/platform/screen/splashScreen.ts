import { requireOptionalNativeModule } from "expo"

/** The picture that covers the app from its start until it has something to show. */
export interface SplashScreen {
  /** To be called before anything is drawn, be it an empty page: the system then takes the picture away by itself. */
  readonly keep: () => Promise<void>
  readonly hide: () => Promise<void>
}

/** Part of expo-splash-screen, whose own entry would come before the first picture. */
const splash = requireOptionalNativeModule<{
  readonly preventAutoHideAsync: () => Promise<boolean>
  readonly hideAsync: () => Promise<void>
}>("ExpoSplashScreen")

export const splashScreen: SplashScreen = {
  keep: async () => void (await splash?.preventAutoHideAsync()),
  hide: async () => splash?.hideAsync()
}
