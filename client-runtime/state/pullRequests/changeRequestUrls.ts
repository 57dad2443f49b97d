import type { RepositoryIdentity } from "@quarnix/contracts/environment/environmentDescriptor"
import type { SourceControlProviderKind } from "@quarnix/contracts/sourceControl/sourceControlProviders"
import { isHostOf, parseWebUrl } from "./codeHosts.ts"
import { canonicalRepositoryKey } from "./pullRequestKeys.ts"

/** A pull request or merge request, as its address names it. Host and repository are in lower case. */
interface ChangeRequestAddress {
  readonly host: string
  readonly repository: string
  readonly number: number
}

const GITHUB_PATH = /^\/([^/]+\/[^/]+)\/pull\/(\d+)(?:\/|$)/
const GITHUB_ISSUE_PATH = /^\/([^/]+\/[^/]+)\/issues\/(\d+)(?:\/|$)/
const GITLAB_PATH = /^\/([^/]+(?:\/[^/]+)+?)\/-\/merge_requests\/(\d+)(?:\/|$)/
const BITBUCKET_PATH = /^\/([^/]+\/[^/]+)\/pull-requests\/(\d+)(?:\/|$)/
const AZURE_PATH = /^\/((?:[^/]+\/)*?_git\/[^/]+)\/pullrequest\/(\d+)(?:\/|$)/

const isRequestNumber = (number: number) => Number.isSafeInteger(number) && number >= 1

const matchPath = ({ hostname, pathname }: URL) => {
  if (isHostOf(hostname, "github")) return GITHUB_PATH.exec(pathname)
  // GitLab runs on hosts of any name, and no other service has such paths.
  const gitlab = GITLAB_PATH.exec(pathname)
  if (gitlab !== null) return gitlab
  if (isHostOf(hostname, "bitbucket")) return BITBUCKET_PATH.exec(pathname)
  return isHostOf(hostname, "azure-devops") ? AZURE_PATH.exec(pathname) : null
}

export const parseChangeRequestUrl = (text: string): ChangeRequestAddress | null => {
  const url = parseWebUrl(text)
  const match = url && matchPath(url)
  const number = Number(match?.[2])
  return url !== null && match?.[1] !== undefined && isRequestNumber(number)
    ? { host: url.hostname.toLowerCase(), repository: match[1].toLowerCase(), number }
    : null
}

/** Whether an address leads to the change request that is linked, or to a part of it. */
export const matchesLinkedPullRequestUrl = (linked: { readonly url: string }, text: string): boolean => {
  const [one, other] = [parseChangeRequestUrl(linked.url), parseChangeRequestUrl(text)]
  return (
    one !== null &&
    one.host === other?.host &&
    one.repository === other.repository &&
    one.number === other.number
  )
}

export const changeRequestUrlFor = (
  kind: SourceControlProviderKind,
  host: string,
  repository: string,
  number: number
): string | null => {
  switch (kind) {
    case "github":
      return `https://${host}/${repository}/pull/${number}`
    case "gitlab":
      return `https://${host}/${repository}/-/merge_requests/${number}`
    case "bitbucket":
      return `https://${host}/${repository}/pull-requests/${number}`
    case "azure-devops":
      return `https://${canonicalRepositoryKey(`${host}/${repository}`.toLowerCase())}/pullrequest/${number}`
    default:
      return null
  }
}

const at = (url: URL, pathname: string, keep = false): string => {
  const next = new URL(url)
  next.pathname = pathname
  if (!keep) {
    next.search = ""
    next.hash = ""
  }
  return next.toString()
}

export const gitHubPullRequestBrowserUrl = (
  identity: RepositoryIdentity | null | undefined,
  repository: string,
  number: number
): string | null => {
  const pieces = repository.split("/")
  if (identity?.provider !== "github" || !isRequestNumber(number) || pieces.length !== 2) return null
  if (pieces.some((piece) => ["", ".", ".."].includes(piece))) return null
  const origin =
    parseWebUrl(identity.locator.remoteUrl.trim())?.origin ?? `https://${identity.canonicalKey.split("/")[0]}`
  const url = parseWebUrl(origin)
  return url && at(url, `/${repository}/pull/${number}`)
}

/** A "#123" in a text is linked as an issue, also where it is a pull request. */
export const pullRequestCandidateUrlFromReferenceAutolink = (text: string): string | null => {
  const url = parseWebUrl(text)
  if (url === null || !isHostOf(url.hostname, "github")) return null
  const match = GITHUB_ISSUE_PATH.exec(url.pathname)
  return match && at(url, `/${match[1]}/pull/${match[2]}`, true)
}

export const changeRequestRepositoryUrl = (text: string): string | null => {
  const url = parseWebUrl(text)
  if (url === null || parseChangeRequestUrl(text) === null) return null
  const match =
    /^(.*?)\/-\/merge_requests\/\d+(?:\/|$)/i.exec(url.pathname) ??
    /^(.*?)\/(?:pull|pull-requests|pullrequest)\/\d+(?:\/|$)/i.exec(url.pathname)
  return match?.[1] ? at(url, match[1]) : null
}

/** Another change request of the same repository. */
export const siblingPullRequestUrl = (text: string, number: number): string | null => {
  const url = parseWebUrl(text)
  const known = parseChangeRequestUrl(text)
  if (url === null || known === null || !isRequestNumber(number)) return null
  const rest = url.pathname.slice(known.repository.length + 1)
  const marker = /^\/(-\/merge_requests|pull|pull-requests|pullrequest)\/\d+(?:\/|$)/.exec(rest)?.[1]
  return marker === undefined ? null : at(url, `/${known.repository}/${marker}/${number}`)
}
