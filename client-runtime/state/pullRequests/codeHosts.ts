import type { RepositoryIdentity } from "@quarnix/contracts/environment/environmentDescriptor"
import type { SourceControlProviderInfo } from "@quarnix/contracts/sourceControl/sourceControlProviders"

// The services that hold repositories, told apart by the name of their host. All but Azure DevOps can also be run by
// oneself, on a host that carries the service's name.

export const AZURE_DOMAIN = "dev.azure.com"

const SERVICES = [
  { kind: "github", domain: "github.com", name: "GitHub" },
  { kind: "gitlab", domain: "gitlab.com", name: "GitLab" },
  { kind: "azure-devops", domain: AZURE_DOMAIN, name: "Azure DevOps" },
  { kind: "bitbucket", domain: "bitbucket.org", name: "Bitbucket" }
] as const

export const parseWebUrl = (text: string): URL | null => {
  try {
    const url = new URL(text)
    return url.protocol === "https:" || url.protocol === "http:" ? url : null
  } catch {
    return null
  }
}

export const isHostOf = (hostName: string, service: (typeof SERVICES)[number]["kind"]): boolean =>
  service === "azure-devops"
    ? hostName === AZURE_DOMAIN || /\.(?:dev\.azure|visualstudio)\.com$/.test(hostName)
    : hostName.split(".").includes(service)

/** "user@host:path", as git itself writes it. */
const SCP_REMOTE = /^[\w.-]+@([^:/]+):/

export const isSshRemoteUrl = (remote: string): boolean =>
  SCP_REMOTE.test(remote.trim()) || /^ssh:\/\//i.test(remote.trim())

/** The host of a remote, with its port unless that is the usual one. */
const remoteHost = (remote: string): string => {
  const text = remote.trim()
  const scpHost = SCP_REMOTE.exec(text)?.[1]
  if (scpHost !== undefined) return scpHost.toLowerCase()
  try {
    return new URL(text).host.toLowerCase()
  } catch {
    return ""
  }
}

export const detectSourceControlProviderFromRemoteUrl = (
  remote: string
): SourceControlProviderInfo | null => {
  const host = remoteHost(remote)
  if (host === "") return null
  const hostName = (parseWebUrl(`https://${host}`)?.hostname ?? host.replace(/:\d+$/, "")).toLowerCase()
  const baseUrl = `https://${host}`
  const service = SERVICES.find(({ kind }) => isHostOf(hostName, kind))
  if (service === undefined) return { kind: "unknown", name: host, baseUrl }
  const { domain, kind, name } = service
  const isHosted = hostName === domain || kind === "azure-devops"
  return { kind, name: isHosted ? name : `${name} Self-Hosted`, baseUrl }
}

/** What the service's own tools call the repository. */
export const sourceControlRepositorySelector = (
  identity: RepositoryIdentity | null | undefined
): string | null => {
  if (!identity) return null
  const { displayName, name, owner, provider } = identity
  if (provider === "azure-devops") {
    return (
      name ||
      displayName
        ?.split("/")
        .filter((piece) => piece !== "_git")
        .at(-1) ||
      null
    )
  }
  return displayName || (owner && name ? `${owner}/${name}` : null)
}
