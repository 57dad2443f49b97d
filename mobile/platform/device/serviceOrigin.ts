import { buildSetting } from "./buildSettings"

/**
 * Scheme and host of the account service, without a slash at the end. The build takes it from the variable
 * SERVICE_ORIGIN. Without that no request finds a service, and the app says that the network failed.
 */
export const serviceOrigin: string = buildSetting("serviceOrigin") ?? ""
