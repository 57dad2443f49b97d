import { RELAY_PATH } from "@quarnix/contracts/relay/relaySocket"
import { serviceOrigin } from "../../platform/device/serviceOrigin"

const THIS_MACHINE = ["localhost", "127.0.0.1", "[::1]"]

/** The origin of a `wss:` or `https:` address, as `https:`. Undefined where the account's token would travel unencrypted. */
const privateOriginOf = (address: string): string | undefined => {
  try {
    const { host, hostname, protocol } = new URL(address)
    const isPrivate = /^(?:https|wss):$/.test(protocol) || THIS_MACHINE.includes(hostname)
    return isPrivate ? `${protocol.replace(/^ws/, "http")}//${host}` : undefined
  } catch {
    return undefined
  }
}

const serviceRelay = privateOriginOf(serviceOrigin)

/** The product's own relay, beside its account service. Empty in a build without a service that can be trusted with it. */
export const PRODUCT_RELAY_URL =
  serviceRelay === undefined ? "" : serviceRelay.replace(/^http/, "ws") + RELAY_PATH

/** A relay is sent the account's token, so only the product's own may be used. */
export const isProductRelay = (address: string): boolean =>
  serviceRelay !== undefined && privateOriginOf(address) === serviceRelay
