import Constants from "expo-constants"

/** As the app's configuration states it. */
export const appVersion = (): string | undefined => Constants.expoConfig?.version
