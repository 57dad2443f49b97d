import Constants from "expo-constants"

const settings: Readonly<Record<string, unknown>> = Constants.expoConfig?.extra ?? {}

/** What this build was told when it was made, for example for whom it is. */
export const buildSetting = (name: "appVariant" | "serviceOrigin"): string | undefined => {
  const value = settings[name]
  return typeof value === "string" ? value : undefined
}
