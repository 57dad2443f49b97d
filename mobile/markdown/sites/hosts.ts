// Which hosts are public. A service that knows icons by their sites must not learn which machines somebody has at home.

/** Names under this domain belong to machines in private networks, although everybody can look up their addresses. */
const MESH_DOMAIN = ".ts.net"

const normalizeHostname = (host: string): string =>
  host.toLowerCase().replace(/^\[/, "").replace(/\]$/, "").replace(/\.+$/, "")

type Octets = readonly [number, number, number, number]

const parseIpv4 = (host: string): Octets | null => {
  const parts = host.split(".")
  if (parts.length !== 4 || !parts.every((part) => /^\d{1,3}$/.test(part) && Number(part) <= 255)) return null
  return parts.map(Number) as unknown as Octets
}

const HEX_PAIR = /^([\da-f]{1,4}):([\da-f]{1,4})$/

const octetsOf = (high: number, low: number): Octets => [high >> 8, high & 255, low >> 8, low & 255]

const parseIpv4MappedIpv6Address = (host: string): Octets | null => {
  const name = normalizeHostname(host)
  if (!name.startsWith("::ffff:")) return null
  const rest = name.slice("::ffff:".length)
  const pair = HEX_PAIR.exec(rest)
  return pair === null ? parseIpv4(rest) : octetsOf(parseInt(pair[1]!, 16), parseInt(pair[2]!, 16))
}

const isPrivateIpv4 = ([a, b]: Octets) =>
  a === 0 ||
  a === 10 ||
  a === 127 ||
  (a === 100 && b >= 64 && b <= 127) ||
  (a === 172 && b >= 16 && b <= 31) ||
  (a === 192 && b === 168) ||
  (a === 169 && b === 254) ||
  (a === 198 && (b === 18 || b === 19))

/** Networks for documentation, tests and protocols. */
const SPECIAL_NETWORKS: ReadonlySet<string> = new Set([
  "192.0.0",
  "192.0.2",
  "192.88.99",
  "198.51.100",
  "203.0.113"
])

const isSpecialIpv4 = (octets: Octets) =>
  isPrivateIpv4(octets) || octets[0] >= 224 || SPECIAL_NETWORKS.has(octets.slice(0, 3).join("."))

const isLocalLoopbackHost = (host: string): boolean => {
  const name = normalizeHostname(host)
  return name === "localhost" || name === "::1" || parseIpv4(name)?.[0] === 127
}

const isPrivateNetworkHost = (host: string): boolean => {
  const name = normalizeHostname(host)
  if (name === "::" || isLocalLoopbackHost(name) || !/[.:]/.test(name)) return true
  if (/\.(?:localhost|local)$/.test(name) || /(?:^|\.)home\.arpa$/.test(name)) return true
  if (name.endsWith(MESH_DOMAIN)) return true
  const octets = parseIpv4(name) ?? parseIpv4MappedIpv6Address(name)
  if (octets !== null) return isPrivateIpv4(octets)
  const first = /^([\da-f]{1,4}):/.exec(name)
  if (first === null) return false
  const group = parseInt(first[1]!, 16)
  return (group & 0xfe00) === 0xfc00 || (group & 0xffc0) === 0xfe80
}

type Groups = ReadonlyArray<number>

const groupsOf = (text: string): Groups | null => {
  const groups = text === "" ? [] : text.split(":")
  return groups.every((group) => /^[\da-f]{1,4}$/.test(group))
    ? groups.map((group) => parseInt(group, 16))
    : null
}

/** The eight groups of an IPv6 address, or null for any other host. */
const parseIpv6 = (host: string): Groups | null => {
  const halves = host.split("::")
  const [head, tail] = [groupsOf(halves[0]!), groupsOf(halves[1] ?? "")]
  if (halves.length > 2 || head === null || tail === null) return null
  const missing = 8 - head.length - tail.length
  if (halves.length === 1) return missing === 0 ? head : null
  return missing < 1 ? null : [...head, ...Array<number>(missing).fill(0), ...tail]
}

/** Tells whether the address lies in a network such as "2001:db8::/32". */
const isIn =
  (address: Groups) =>
  (network: string): boolean => {
    const [prefix, length] = network.split("/") as [string, string]
    const wanted = parseIpv6(prefix)!
    const bits = (groups: Groups) => groups.map((group) => group.toString(2).padStart(16, "0")).join("")
    return bits(address).slice(0, Number(length)) === bits(wanted).slice(0, Number(length))
  }

/** Public networks within the range that is otherwise reserved for protocols. */
const PUBLIC_PROTOCOL_NETWORKS = [
  "2001:1::1/128",
  "2001:1::2/128",
  "2001:1::3/128",
  "2001:3::/32",
  "2001:4:112::/48",
  "2001:20::/28",
  "2001:30::/28"
]

const isPublicIpv6 = (address: Groups): boolean => {
  const lies = isIn(address)
  if (lies("64:ff9b::/96")) return !isSpecialIpv4(octetsOf(address[6]!, address[7]!))
  if (!lies("2000::/3")) return false
  if (lies("2001::/23")) return PUBLIC_PROTOCOL_NETWORKS.some(lies)
  return !["2001:db8::/32", "2002::/16", "3fff::/20"].some(lies)
}

const SPECIAL_NAMES = /(?:^|\.)(?:alt|example|internal|invalid|onion|test)$/

export const isPublicFaviconHost = (host: string): boolean => {
  if (host.endsWith("..") || isPrivateNetworkHost(host)) return false
  const name = normalizeHostname(host)
  if (SPECIAL_NAMES.test(name)) return false
  const octets = parseIpv4(name) ?? parseIpv4MappedIpv6Address(name)
  if (octets !== null) return !isSpecialIpv4(octets)
  if (!name.includes(":")) return true
  const address = parseIpv6(name)
  return address !== null && isPublicIpv6(address)
}
