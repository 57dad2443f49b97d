import { serviceOrigin } from "../../platform/device/serviceOrigin"

/** The website has the same origin as the account service. */
const documentAt = (path: string) => `${serviceOrigin}/${path}`

/** The page that leads to the other three. */
export const LEGAL_URL = documentAt("legal")
export const PRIVACY_POLICY_URL = documentAt("privacy-policy")
const TERMS_OF_SERVICE_URL = documentAt("terms-of-service")
const SECURITY_POLICY_URL = documentAt("security-policy")

const ALLOWED_LEGAL_DOCUMENT_URLS = [LEGAL_URL, PRIVACY_POLICY_URL, TERMS_OF_SERVICE_URL, SECURITY_POLICY_URL]

/** The same text for all ways to write the address of one page. Null for what is no web address. */
const webDocumentIdentity = (url: string): string | null => {
  if (!URL.canParse(url)) return null
  const { origin, pathname, protocol } = new URL(url)
  return /^https?:$/.test(protocol) ? origin + (pathname.replace(/\/+$/, "") || "/") : null
}

const allowedIdentities = new Set(ALLOWED_LEGAL_DOCUMENT_URLS.map(webDocumentIdentity))

export const isLegalDocumentUrl = (url: string): boolean => {
  const identity = webDocumentIdentity(url)
  return identity !== null && allowedIdentities.has(identity)
}
