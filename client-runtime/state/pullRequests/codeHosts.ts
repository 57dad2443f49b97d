import type { RepositoryIdentity } from "@quarnix/contracts/environment/environmentDescriptor"
import type {
  SourceControlProviderInfo,
  SourceControlProviderKind
} from "@quarnix/contracts/sourceControl/sourceControlProviders"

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

/** With its port, unless that is the usual one. */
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

export interface ChangeRequestPresentation {
  readonly icon: string
  readonly providerName: string
  readonly shortName: string
  readonly longName: string
  readonly pluralLongName: string
  readonly providerLongName: string
  readonly checkoutCommandExample?: string
  readonly urlExample: string
}

const pullRequests = {
  shortName: "PR",
  longName: "pull request",
  pluralLongName: "pull requests"
}

const PRESENTATIONS: Readonly<Record<SourceControlProviderKind, ChangeRequestPresentation>> = {
  github: {
    ...pullRequests,
    icon: "github",
    providerName: "GitHub",
    providerLongName: "GitHub pull request",
    checkoutCommandExample: "gh pr checkout 123",
    urlExample: "https://github.com/owner/repo/pull/42"
  },
  gitlab: {
    icon: "gitlab",
    providerName: "GitLab",
    shortName: "MR",
    longName: "merge request",
    pluralLongName: "merge requests",
    providerLongName: "GitLab merge request",
    checkoutCommandExample: "glab mr checkout 123",
    urlExample: "https://gitlab.com/group/project/-/merge_requests/42"
  },
  "azure-devops": {
    ...pullRequests,
    icon: "azure-devops",
    providerName: "Azure DevOps",
    providerLongName: "Azure DevOps pull request",
    checkoutCommandExample: "az repos pr checkout --id 123",
    urlExample: "https://dev.azure.com/org/project/_git/repo/pullrequest/42"
  },
  bitbucket: {
    ...pullRequests,
    icon: "bitbucket",
    providerName: "Bitbucket",
    providerLongName: "Bitbucket pull request",
    urlExample: "https://bitbucket.org/workspace/repo/pull-requests/42"
  },
  unknown: {
    icon: "change-request",
    providerName: "source control",
    shortName: "change request",
    longName: "change request",
    pluralLongName: "change requests",
    providerLongName: "change request",
    urlExample: "#42"
  }
}

type ProviderOfKind = { readonly kind?: SourceControlProviderKind | undefined } | null | undefined

export const resolveChangeRequestPresentation = (provider: ProviderOfKind): ChangeRequestPresentation =>
  PRESENTATIONS[provider?.kind ?? "github"]

export interface ChangeRequestTerminology {
  readonly shortLabel: string
  readonly singular: string
}

export const getChangeRequestTerminologyForKind = (
  kind: SourceControlProviderKind | null | undefined
): ChangeRequestTerminology => {
  const { longName, shortName } = PRESENTATIONS[kind ?? "github"]
  return { shortLabel: shortName, singular: longName }
}

export const DEFAULT_CHANGE_REQUEST_TERMINOLOGY = getChangeRequestTerminologyForKind("github")

export const getChangeRequestTerminology = (provider: ProviderOfKind): ChangeRequestTerminology =>
  getChangeRequestTerminologyForKind(provider?.kind)
