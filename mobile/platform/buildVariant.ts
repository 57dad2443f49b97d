import Constants from "expo-constants"

const variant: unknown = Constants.expoConfig?.extra?.["appVariant"]

/** For whom this build was made: "development", "preview", or absent for everybody. */
export const buildVariant: string | undefined = typeof variant === "string" ? variant : undefined
