/** Null for whatever is not an encrypted origin and nothing else. */
export const normalizeSecureRelayUrl = (address: string): string | null => {
  try {
    const { hash, origin, password, pathname, protocol, search, username } = new URL(address.trim())
    const isBare = [username, password, search, hash].every((part) => part === "") && /^\/+$/.test(pathname)
    return protocol === "https:" && isBare ? origin : null
  } catch {
    return null
  }
}

export const isSecureRelayUrl = (address: string): boolean => normalizeSecureRelayUrl(address) !== null
