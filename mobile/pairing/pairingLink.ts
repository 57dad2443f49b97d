import { readHostedPairingRequest } from "@quarnix/client-runtime/connection/pairingTarget"
import * as Data from "effect/Data"
import { isProductRelay } from "../connection/relay/productRelay"

// A pairing link names a computer's web address and a code that serves once. It may also say how the computer is
// reached through the relay. None of the errors here quotes a link: its code would end up in a log.

const APP_SCHEMES = ["veskora:", "veskora-dev:", "veskora-preview:"]

export const isAppLink = (url: URL): boolean => APP_SCHEMES.includes(url.protocol)

/** 32 bytes in base64url, without padding. */
export const isPairingKey = (text: string): boolean => /^[\w-]{43}$/.test(text)

/** How a computer is reached through the relay. */
export interface RelayDetails {
  /** The computer's X25519 key. */
  readonly publicKey?: string
  readonly relay?: string
  /** The computer's device id on the relay. */
  readonly did?: string
}

export interface ParsedPairingUrl extends RelayDetails {
  /** The computer's address, as the link or the user wrote it. */
  readonly host: string
  readonly code: string
}

export class PairingPublicKeyInvalidError extends Data.TaggedError("PairingPublicKeyInvalidError") {
  override readonly message = "二维码中的电脑公钥无效。"
}

class PairingQrPayloadEmptyError extends Data.TaggedError("PairingQrPayloadEmptyError") {
  override readonly message = "扫描到的二维码不包含配对 URL。"
}

const RELAY_KEYS = [
  ["pk", "publicKey"],
  ["relay", "relay"],
  ["did", "did"]
] as const

export const parseUrl = (text: string): URL | undefined => {
  try {
    return new URL(text)
  } catch {
    return undefined
  }
}

const trimmedParameter = (url: URL, key: string) => url.searchParams.get(key)?.trim() ?? ""

const relayDetails = (url: URL): RelayDetails => {
  const publicKey = trimmedParameter(url, "pk")
  if (publicKey !== "" && !isPairingKey(publicKey)) throw new PairingPublicKeyInvalidError()
  const relay = trimmedParameter(url, "relay")
  // The details of another relay are dropped, which leaves the computer's own address.
  if (relay !== "" && !isProductRelay(relay)) return {}
  return Object.fromEntries(
    RELAY_KEYS.map(([key, field]) => [field, trimmedParameter(url, key)] as const).filter(
      ([, value]) => value !== ""
    )
  )
}

/** A URL spells a Chinese name as "xn--…". People read it as it was written. */
const withWrittenName = (address: string, { host }: URL, written: string): string => {
  const name = /^[^/]*\/\/(?:[^/?#]*@)?([^/?#]*)/.exec(written)?.[1] ?? ""
  return /[^ -~]/.test(name) ? address.replace(host, () => name) : address
}

const withoutLastSlash = (address: string) => address.replace(/\/$/, "")

const rootOf = (url: URL): string => {
  const root = new URL(url)
  root.hash = ""
  root.search = ""
  root.pathname = "/"
  return withoutLastSlash(root.toString())
}

/** Text that is no link is an address without a code. Throws only `PairingPublicKeyInvalidError`. */
export const parsePairingUrl = (text: string): ParsedPairingUrl => {
  const link = text.trim()
  const url = parseUrl(link)
  if (url === undefined) return { host: link, code: "" }
  const details = relayDetails(url)
  const hosted = readHostedPairingRequest(url)
  if (hosted !== null) return { host: withoutLastSlash(hosted.host), code: hosted.token, ...details }
  const inFragment = new URLSearchParams(url.hash.slice(1)).get("token")
  return {
    host: withWrittenName(rootOf(url), url, link),
    code: inFragment || url.searchParams.get("token") || "",
    ...details
  }
}

/** Like `parsePairingUrl`, for a form: a faulty key does not keep the user from the address and the code. */
export const readPairingUrl = (text: string): ParsedPairingUrl => {
  try {
    return parsePairingUrl(text)
  } catch {
    return parsePairingUrl(stripRelayPairingMetadata(text.trim()))
  }
}

/** A QR code can carry the link inside one that opens the app. */
export const extractPairingUrlFromQrPayload = (text: string): string => {
  const payload = text.trim()
  if (payload === "") throw new PairingQrPayloadEmptyError()
  const wrapper = parseUrl(payload)
  if (wrapper === undefined || !isAppLink(wrapper)) return payload
  const link = parseUrl(trimmedParameter(wrapper, "pairingUrl"))
  if (link === undefined) return payload
  for (const [key] of RELAY_KEYS) {
    const value = trimmedParameter(wrapper, key)
    if (value !== "") link.searchParams.set(key, value)
  }
  return link.toString()
}

/** URLs write an IPv6 address in brackets, and an IPv4 address always as four numbers. */
const isIpLiteral = (host: string): boolean =>
  /^(?:\[.*\]|\d+(?:\.\d+){3})$/.test(parseUrl(`http://${host}`)?.hostname ?? "")

/**
 * Computers at a bare IP address have no certificate; those with a name are taken to have one. Chinese keyboards have a
 * colon and a full stop of their own.
 */
export const completeAddress = (text: string): string => {
  const address = text.trim().replaceAll("：", ":").replaceAll("。", ".")
  if (address === "" || address.includes("://")) return address
  return `${isIpLiteral(address) ? "http" : "https"}://${address}`
}

/** A pairing link for an address and a code. Null for an address that leads nowhere, as one with a digit too many. */
export const buildPairingUrl = (host: string, code: string, details: RelayDetails = {}): string | null => {
  const written = completeAddress(host)
  const url = parseUrl(written)
  if (url === undefined) return null
  const token = code.trim()
  if (token === "") return written
  for (const [key, field] of RELAY_KEYS) {
    const value = details[field]?.trim()
    if (value) url.searchParams.set(key, value)
  }
  url.hash = new URLSearchParams({ token }).toString()
  return withWrittenName(url.toString(), url, written)
}

export const stripRelayPairingMetadata = (link: string): string => {
  const url = parseUrl(link)
  if (url === undefined) return link
  for (const [key] of RELAY_KEYS) url.searchParams.delete(key)
  return url.toString()
}
