/** An origin such as "https://relay.example". Null for an address that is not https, or has a path or query. */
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
