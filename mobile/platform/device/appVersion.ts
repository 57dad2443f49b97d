import { installation } from "./installation"

/** The version that the app's configuration states. */
export const appVersion = (): string | undefined => installation.version
