import * as Schema from "effect/Schema"

// A computer is paired by a link that carries its address and a token that serves once, or by an address and a code.
// Everything here throws one of the errors below. None of them quotes the link: its token would end up in a log.

export class RemoteBackendUrlMissingError extends Schema.TaggedError<RemoteBackendUrlMissingError>()(
  "RemoteBackendUrlMissingError",
  {}
) {
  override get message() {
    return "Enter a backend URL."
  }
}

export class RemotePairingUrlInvalidError extends Schema.TaggedError<RemotePairingUrlInvalidError>()(
  "RemotePairingUrlInvalidError",
  { protocol: Schema.optionalKey(Schema.String) }
) {
  override get message() {
    return "Pairing URL is invalid."
  }
}

const BackendUrlSource = Schema.Literals(["direct-host", "hosted-pairing-host"])
type BackendUrlSource = typeof BackendUrlSource.Type

export class RemoteBackendUrlInvalidError extends Schema.TaggedError<RemoteBackendUrlInvalidError>()(
  "RemoteBackendUrlInvalidError",
  {
    source: BackendUrlSource,
    protocol: Schema.optionalKey(Schema.String)
  }
) {
  override get message() {
    return "Backend URL is invalid."
  }
}

export class RemotePairingTokenMissingError extends Schema.TaggedError<RemotePairingTokenMissingError>()(
  "RemotePairingTokenMissingError",
  { host: Schema.String }
) {
  override get message() {
    return "Pairing URL is missing its token."
  }
}

export class RemotePairingCodeMissingError extends Schema.TaggedError<RemotePairingCodeMissingError>()(
  "RemotePairingCodeMissingError",
  { host: Schema.String }
) {
  override get message() {
    return "Enter a pairing code."
  }
}

export const RemotePairingTargetError = Schema.Union([
  RemoteBackendUrlMissingError,
  RemotePairingUrlInvalidError,
  RemoteBackendUrlInvalidError,
  RemotePairingTokenMissingError,
  RemotePairingCodeMissingError
])
export type RemotePairingTargetError = typeof RemotePairingTargetError.Type

/** A link wins over an address and a code. */
export interface RemotePairingInput {
  readonly pairingUrl?: string | undefined
  readonly host?: string | undefined
  readonly pairingCode?: string | undefined
}

interface RemotePairingTarget {
  readonly credential: string
  readonly httpBaseUrl: string
  readonly wsBaseUrl: string
}

interface HostedPairingRequest {
  readonly host: string
  readonly token: string
  readonly label: string
}

const SUPPORTED_PROTOCOLS = ["http:", "https:", "ws:", "wss:"]

const hasSupportedRemoteBackendProtocol = (url: URL) => SUPPORTED_PROTOCOLS.includes(url.protocol)

const readHashParams = (url: URL) => new URLSearchParams(url.hash.replace(/^#/, ""))

/** Looks in the fragment first: it never leaves the device, so that is where links carry the token. */
const getPairingTokenFromUrl = (url: URL): string | null =>
  readHashParams(url).get("token")?.trim() || url.searchParams.get("token")?.trim() || null

export const stripPairingTokenFromUrl = (url: URL): URL => {
  const stripped = new URL(url)
  const fragment = readHashParams(stripped)
  if (fragment.has("token")) {
    fragment.delete("token")
    stripped.hash = fragment.toString()
  }
  stripped.searchParams.delete("token")
  return stripped
}

export const setPairingTokenOnUrl = (url: URL, token: string): URL => {
  const next = new URL(url)
  next.searchParams.delete("token")
  next.hash = new URLSearchParams({ token }).toString()
  return next
}

/** A link whose own address is a web page, and whose query names the computer. */
export const readHostedPairingRequest = (url: URL): HostedPairingRequest | null => {
  const host = url.searchParams.get("host")?.trim() ?? ""
  const token = getPairingTokenFromUrl(url)
  const label = url.searchParams.get("label")?.trim() ?? ""
  return host !== "" && token !== null ? { host, token, label } : null
}

const atRoot = (url: URL, scheme: "http" | "ws"): string => {
  const root = new URL(url)
  const secure = url.protocol === "https:" || url.protocol === "wss:"
  root.protocol = `${scheme}${secure ? "s" : ""}:`
  root.pathname = "/"
  root.search = ""
  root.hash = ""
  return root.toString()
}

const targetAt = (url: URL, credential: string): RemotePairingTarget => ({
  credential,
  httpBaseUrl: atRoot(url, "http"),
  wsBaseUrl: atRoot(url, "ws")
})

const HAS_SCHEME = /^[a-z][a-z0-9+-]*:\/\//i

/** A name or address without a scheme is taken to be secure. */
const normalizeRemoteBaseUrl = (text: string, source: BackendUrlSource): URL => {
  const trimmed = text.trim()
  if (trimmed === "") throw new RemoteBackendUrlMissingError()
  const address = trimmed.replace(/^\/+/, "")
  let url: URL
  try {
    url = new URL(HAS_SCHEME.test(address) ? address : `https://${address}`)
  } catch {
    throw new RemoteBackendUrlInvalidError({ source })
  }
  if (!hasSupportedRemoteBackendProtocol(url)) {
    throw new RemoteBackendUrlInvalidError({ source, protocol: url.protocol })
  }
  url.pathname = "/"
  url.search = ""
  url.hash = ""
  return url
}

const parseLink = (text: string): URL => {
  let url: URL
  try {
    url = new URL(text)
  } catch {
    throw new RemotePairingUrlInvalidError()
  }
  if (!hasSupportedRemoteBackendProtocol(url))
    throw new RemotePairingUrlInvalidError({ protocol: url.protocol })
  return url
}

export const resolveRemotePairingTarget = (input: RemotePairingInput): RemotePairingTarget => {
  const link = input.pairingUrl?.trim() ?? ""
  if (link === "") {
    const url = normalizeRemoteBaseUrl(input.host ?? "", "direct-host")
    const code = input.pairingCode?.trim() ?? ""
    if (code === "") throw new RemotePairingCodeMissingError({ host: url.host })
    return targetAt(url, code)
  }
  const url = parseLink(link)
  const hosted = readHostedPairingRequest(url)
  if (hosted !== null)
    return targetAt(normalizeRemoteBaseUrl(hosted.host, "hosted-pairing-host"), hosted.token)
  const token = getPairingTokenFromUrl(url)
  if (token === null) throw new RemotePairingTokenMissingError({ host: url.host })
  return targetAt(url, token)
}
