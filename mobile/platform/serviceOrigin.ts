/**
 * Scheme and host of the account service, without a slash at the end. A phone's build is told with
 * EXPO_PUBLIC_SERVICE_ORIGIN; without it no request finds a service, and the app says that the network failed.
 */
export const serviceOrigin: string = process.env.EXPO_PUBLIC_SERVICE_ORIGIN ?? ""
