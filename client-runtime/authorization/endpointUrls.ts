// These functions parse addresses by the rules of URLs, and throw what the parser throws.

/** An endpoint of the computer's API, which lives at the root of its origin whatever path the base has. */
export const environmentEndpointUrl = (baseUrl: string, path: string): string => {
  const url = new URL(baseUrl)
  url.pathname = path
  url.search = ""
  url.hash = ""
  return url.toString()
}

/** The HTTP address of the same host: scheme, host and port with a closing slash. */
export const normalizeHttpBaseUrl = (address: string): string => {
  const url = new URL(address)
  const scheme = { "http:": "http:", "https:": "https:", "ws:": "http:", "wss:": "https:" }[url.protocol]
  if (scheme === undefined) throw new Error(`Endpoint must use HTTP or HTTPS. Received ${url.protocol}`)
  url.protocol = scheme
  return environmentEndpointUrl(url.toString(), "/")
}

export const deriveWsBaseUrl = (address: string): string =>
  normalizeHttpBaseUrl(address).replace(/^http/, "ws")
