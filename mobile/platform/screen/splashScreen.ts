import { hideAsync, preventAutoHideAsync } from "expo-splash-screen"

/** The picture that covers the app from its start until it has something to show. */
export interface SplashScreen {
  /** To be called while the first module loads; later the system has already taken the picture away. */
  readonly keep: () => Promise<void>
  readonly hide: () => Promise<void>
}

export const splashScreen: SplashScreen = {
  keep: async () => void (await preventAutoHideAsync()),
  hide: () => hideAsync()
}
