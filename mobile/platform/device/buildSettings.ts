import { installation } from "./installation"

/** A setting that was given when the app was built, such as the address of its service. */
export const buildSetting = (name: "appVariant" | "iconService" | "serviceOrigin"): string | undefined => {
  const value = installation.extra?.[name]
  return typeof value === "string" ? value : undefined
}
