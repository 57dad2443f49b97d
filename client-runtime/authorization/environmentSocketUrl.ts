import type { ClientConnectionMethod } from "@quarnix/contracts/clients"
import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"

const DEVICE_TYPES: Readonly<Record<string, string>> = {
  mobile: "phone",
  desktop: "desktop",
  tablet: "tablet"
}

/** Describes the client in a socket address, which has a vocabulary of its own: a phone is "phone" here. */
const appendClientConnectionParams = (
  url: URL,
  metadata?: AuthClientPresentationMetadata,
  connectionMethod?: ClientConnectionMethod
): void => {
  const web = metadata?.surface === "web"
  const mobile = metadata?.surface === "mobile"
  const params = {
    clientSurface: metadata?.surface,
    clientAppVersion: metadata?.appVersion,
    clientDeviceType: metadata?.deviceType && (DEVICE_TYPES[metadata.deviceType] ?? "unknown"),
    clientOs: metadata?.os,
    clientWebDeployment: web ? metadata.webDeployment : undefined,
    clientBrowser: web ? metadata.browser : undefined,
    clientOsMajorVersion: mobile ? metadata.osMajorVersion?.toString() : undefined,
    clientDeviceModel: mobile ? metadata.deviceModel : undefined,
    connectionMethod
  }
  for (const [name, value] of Object.entries(params)) {
    if (value !== undefined && value !== "") url.searchParams.set(name, value)
  }
}

/** The part of a socket address that every connection to a computer shares. */
export const environmentSocketUrl = (
  wsBaseUrl: string,
  options: {
    readonly ticket?: string
    readonly metadata?: AuthClientPresentationMetadata | undefined
    readonly connectionMethod?: ClientConnectionMethod | undefined
  }
): string => {
  const url = new URL(wsBaseUrl)
  if (url.pathname === "" || url.pathname === "/") url.pathname = "/ws"
  if (options.ticket !== undefined) url.searchParams.set("wsTicket", options.ticket)
  appendClientConnectionParams(url, options.metadata, options.connectionMethod)
  return url.toString()
}
