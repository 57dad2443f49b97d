import { RELAY_PATH } from "@quarnix/contracts/relay/relaySocket"
import { serviceOrigin } from "../../platform/device/serviceOrigin"

const THIS_MACHINE = ["localhost", "127.0.0.1", "[::1]"]

/** Whom a relay's address leads to, whether it is written for a socket or for a page. */
const doorOf = (address: string): string | undefined => {
  try {
    const { host, hostname, protocol } = new URL(address)
    const isPrivate = /^(?:https|wss):$/.test(protocol) || THIS_MACHINE.includes(hostname)
    return isPrivate ? `${protocol.replace(/^ws/, "http")}//${host}` : undefined
  } catch {
    return undefined
  }
}

const door = doorOf(serviceOrigin)

/**
 * The product's own relay, beside its account service. Empty in a build that knows no service, or only one to which the
 * account's token would travel in the clear.
 */
export const PRODUCT_RELAY_URL = door === undefined ? "" : door.replace(/^http/, "ws") + RELAY_PATH

/** Whoever runs a relay is given the account's token there, so only the product's own will do. */
export const isProductRelay = (address: string): boolean => door !== undefined && doorOf(address) === door
