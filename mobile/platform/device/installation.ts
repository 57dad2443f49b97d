import { requireNativeModule } from "expo"

/** What the build was told, and what app.json states. */
export interface Installation {
  readonly version?: string
  readonly extra?: Readonly<Record<string, unknown>>
}

/**
 * The configuration of the app as it was installed. After an update of the app's code, `Constants.expoConfig` is that of the
 * update, which may not name the service that the installed app was built for.
 */
export const installation: Installation = JSON.parse(
  requireNativeModule<{ readonly manifest: string }>("ExponentConstants").manifest
)
