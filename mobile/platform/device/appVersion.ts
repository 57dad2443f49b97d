import { installation } from "./installation"

/** As the app's configuration states it. */
export const appVersion = (): string | undefined => installation.version
