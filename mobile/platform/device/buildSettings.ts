import { installation } from "./installation"

/** What this build was told when it was made, for example for whom it is. */
export const buildSetting = (name: "appVariant" | "iconService" | "serviceOrigin"): string | undefined => {
  const value = installation.extra?.[name]
  return typeof value === "string" ? value : undefined
}
