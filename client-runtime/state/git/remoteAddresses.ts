/** "user@host:path", as git itself writes it. */
const SCP_ADDRESS = /^[\w.-]+@([^:/\s]+):(\S+)$/
const WITH_SCHEME = /^(?:ssh|https?|git):\/\//

const hostAndPath = (address: string): readonly [string, string] | null => {
  if (!WITH_SCHEME.test(address)) {
    const [, host, path] = SCP_ADDRESS.exec(address) ?? []
    return host === undefined || path === undefined ? null : [host, path]
  }
  try {
    const { hostname, pathname } = new URL(address)
    return hostname === "" ? null : [hostname, pathname]
  } catch {
    return null
  }
}

/** Host and repository, the same for every address that leads there. What names no repository stays as it is. */
export const normalizeGitRemoteUrl = (remote: string): string => {
  const address = remote
    .trim()
    .replace(/\/+$/, "")
    .replace(/\.git$/i, "")
    .toLowerCase()
  const [host = "", path = ""] = hostAndPath(address) ?? []
  const steps = path.split("/").filter(Boolean)
  return steps.length < 2 ? address : [host, ...steps].join("/")
}

const GITHUB_REMOTE =
  /^(?:git@github\.com:|(?:ssh:\/\/(?:git@)?|https:\/\/|git:\/\/)github\.com\/)([^/\s]+\/[^/\s]+?)(?:\.git)?\/?$/i

/** Gives "owner/repository", or null if the remote is not on GitHub. */
export const parseGitHubRepositoryNameWithOwnerFromRemoteUrl = (
  remote: string | null | undefined
): string | null => GITHUB_REMOTE.exec(remote?.trim() ?? "")?.[1] ?? null

/** A backslash takes the next sign as it is; outside of quotes, "#" and ";" begin a comment. */
const configValue = (written: string): string => {
  let value = ""
  let isQuoted = false
  for (const [token] of written.matchAll(/\\[^]|[^]/g)) {
    if (token.length === 2 && token.startsWith("\\")) value += token[1]
    else if (token === '"') isQuoted = !isQuoted
    else if (!isQuoted && (token === "#" || token === ";")) break
    else value += token
  }
  return value.trim()
}

const REMOTE_SECTION = /^\[\s*remote\s*(?:"([^"]*)"|\.\s*([^\]"]+?))\s*\]\s*(?:[#;].*)?$/i
const URL_ENTRY = /^url\s*=\s*(.*)$/i

/** From the text of a repository's config: the address of "origin", or else of the first remote that has one. */
export const parseOriginUrlFromGitConfig = (config: string): string | null => {
  const urls = new Map<string, string>()
  let remote: string | null = null
  for (const line of config.replaceAll(/\\\r?\n[ \t]*/g, "").split(/\r?\n/)) {
    const entry = line.trim()
    if (entry.startsWith("[")) {
      const [, quoted, dotted] = REMOTE_SECTION.exec(entry) ?? []
      remote = quoted ?? dotted?.toLowerCase() ?? null
    }
    const url = configValue(URL_ENTRY.exec(entry)?.[1] ?? "")
    if (remote !== null && url !== "" && !urls.has(remote)) urls.set(remote, url)
  }
  return urls.get("origin") ?? urls.values().next().value ?? null
}
