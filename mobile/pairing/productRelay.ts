import { serviceOrigin } from "../platform/device/serviceOrigin"

/** The product's own relay, beside its account service. Empty in a build that knows no service. */
export const PRODUCT_RELAY_URL = serviceOrigin && `${serviceOrigin.replace(/^http/, "ws")}/v1/relay`

const hostOf = (address: string): string | undefined => {
  try {
    const { host, protocol } = new URL(address)
    // A relay may be named by its web address. In the clear it is another one than encrypted.
    return `${protocol.replace(/^ws/, "http")}//${host}`
  } catch {
    return undefined
  }
}

/** Whoever runs a relay is given the account's token there, so only the product's own will do. */
export const isProductRelay = (address: string): boolean =>
  PRODUCT_RELAY_URL !== "" && hostOf(address) === hostOf(PRODUCT_RELAY_URL)
