import { requireNativeModule } from "expo"

/** What the build was told, and what app.json states. */
export interface Installation {
  readonly version?: string
  readonly extra?: Readonly<Record<string, unknown>>
}

/**
 * Belongs to what was installed. An update of the app's code comes with a description of its own, which is what
 * `Constants.expoConfig` then gives: whoever made it need not know for which service the app was built.
 */
export const installation: Installation = JSON.parse(
  requireNativeModule<{ readonly manifest: string }>("ExponentConstants").manifest
)
