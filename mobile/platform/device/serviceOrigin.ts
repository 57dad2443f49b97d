import { buildSetting } from "./buildSettings"

/**
 * Scheme and host of the account service, without a slash at the end. Whoever builds for a phone names it in
 * SERVICE_ORIGIN; without it no request finds a service, and the app says that the network failed.
 */
export const serviceOrigin: string = buildSetting("serviceOrigin") ?? ""
