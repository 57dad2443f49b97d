import type { RepositoryIdentity } from "@quarnix/contracts/environment/environmentDescriptor"
import type { ProjectId } from "@quarnix/contracts/identifiers"
import type {
  ThreadLinkedPullRequest,
  ThreadPullRequestKey,
  ThreadPullRequestLink
} from "@quarnix/contracts/orchestration/linkedPullRequests"
import { pullRequestHostOf } from "@quarnix/contracts/sourceControl/pullRequestActions"
import { parseChangeRequestUrl } from "./changeRequestUrls.ts"
import { AZURE_DOMAIN, parseWebUrl, sourceControlRepositorySelector } from "./codeHosts.ts"
import {
  canonicalRepositoryKey,
  normalizeThreadPullRequestKey,
  threadPullRequestKeyOf
} from "./pullRequestKeys.ts"

type Link = ThreadPullRequestLink
type Links = ReadonlyArray<Link>

/** The links without the pull requests that the user took out of a stack. */
const visibleThreadPullRequests = (links: Links): Links =>
  links.filter(({ source }) => source !== "stack-dismissed")

/** A pull request that has not been read yet counts as open. */
const isOpen = ({ snapshot }: Link) => snapshot === null || snapshot.state === "open"

/** Pull requests that build on one another, the lowest first. */
interface ThreadPullRequestChain {
  /** Whether the service keeps the stack itself, or its branches tell it. */
  readonly kind: "native" | "derived"
  readonly layers: Links
}

const repositoryOf = ({ host, repository }: Link) => `${host}/${repository}`.toLowerCase()

const nativeStacks = (links: Links): ReadonlyArray<Links> => {
  const stacks = Map.groupBy(
    links.filter(({ stack }) => stack !== null),
    (link) => `${repositoryOf(link)}#stack:${link.stack?.id}`
  )
  return [...stacks.values()].map((members) => {
    const order = members[0]?.stack?.layers.map(({ number }) => number) ?? []
    const place = ({ number }: Link) => Math.max(order.indexOf(number), 0)
    return members.toSorted((a, b) => place(a) - place(b))
  })
}

/** Chains each pull request to the one whose head is its base branch. Where two have the same head, neither is used. */
const branchChains = (links: Links): ReadonlyArray<Links> => {
  const byHead = new Map<string, Link | null>()
  const branchKey = (link: Link, branch: string) => `${repositoryOf(link)}:${branch}`
  for (const link of links) {
    if (link.snapshot === null) continue
    const key = branchKey(link, link.snapshot.headBranch)
    byHead.set(key, byHead.has(key) ? null : link)
  }
  const below = (link: Link) =>
    link.snapshot === null ? undefined : (byHead.get(branchKey(link, link.snapshot.baseBranch)) ?? undefined)

  const bases = new Set(links.flatMap((link) => (below(link) === link ? [] : (below(link) ?? []))))
  const claimed = new Set<string>()
  const chains: Array<Links> = []
  for (const top of links) {
    if (bases.has(top)) continue
    const layers: Array<Link> = []
    for (
      let link: Link | undefined = top;
      link !== undefined && !claimed.has(threadPullRequestKeyOf(link));
      link = below(link)
    ) {
      claimed.add(threadPullRequestKeyOf(link))
      layers.unshift(link)
    }
    if (layers.length > 0) chains.push(layers)
  }
  // Branches that lead round in a circle have no top.
  const left = links.filter((link) => !claimed.has(threadPullRequestKeyOf(link)))
  return [...chains, ...left.map((link) => [link])]
}

export const resolveThreadPullRequestChains = (links: Links): ReadonlyArray<ThreadPullRequestChain> => {
  const visible = visibleThreadPullRequests(links)
  const native = nativeStacks(visible)
  const claimed = new Set(native.flat().map(threadPullRequestKeyOf))
  const derived = branchChains(visible.filter((link) => !claimed.has(threadPullRequestKeyOf(link))))
  return [
    ...native.map((layers) => ({ kind: "native", layers }) as const),
    ...derived.map((layers) => ({ kind: "derived", layers }) as const)
  ]
}

type ThreadCurrentPullRequest =
  | { readonly kind: "single"; readonly link: Link }
  | { readonly kind: "stack"; readonly open: Links; readonly top: Link }

const lastActive = ({ linkedAt, snapshot }: Link) => Date.parse(snapshot?.updatedAt ?? linkedAt) || 0

export const resolveThreadCurrentPullRequest = (links: Links): ThreadCurrentPullRequest | null => {
  const visible = visibleThreadPullRequests(links)
  const [first, ...others] = visible.filter(isOpen)
  if (first !== undefined && others.length === 0) return { kind: "single", link: first }
  const chains = resolveThreadPullRequestChains(visible)
  if (first === undefined) {
    const link =
      chains.length === 1
        ? chains[0]?.layers.at(-1)
        : visible.toSorted((a, b) => lastActive(b) - lastActive(a))[0]
    return link === undefined ? null : { kind: "single", link }
  }
  const linkedLast = (layers: Links) => Math.max(...layers.map(({ linkedAt }) => Date.parse(linkedAt)))
  const open = chains
    .map(({ layers }) => layers.filter(isOpen).toReversed())
    .filter((layers) => layers.length > 0)
    .toSorted((a, b) => linkedLast(b) - linkedLast(a) || 0)
    .flat()
  return { kind: "stack", open, top: open[0] ?? first }
}

const resolveThreadCurrentPullRequestLink = (links: Links): Link | null => {
  const current = resolveThreadCurrentPullRequest(links)
  return current === null ? null : current.kind === "single" ? current.link : current.top
}

/** The key in the form of older records, which took the host from the address. */
export const legacyThreadPullRequestKey = (
  link: Pick<Link, "repository" | "number" | "url">,
  hostName?: string
): ThreadPullRequestKey => {
  const parsed = parseChangeRequestUrl(link.url)
  if (parsed?.number === link.number) {
    const key = normalizeThreadPullRequestKey(parsed)
    if (key.host === AZURE_DOMAIN) return key
  }
  const host = (hostName ?? parseWebUrl(link.url)?.hostname ?? "").trim().toLowerCase()
  return { host: host || "unknown", repository: link.repository.trim().toLowerCase(), number: link.number }
}

/** The one pull request that older records could name, chosen among those of the project's own repository. */
export const legacyLinkedPullRequestOf = (
  links: Links,
  projectId: ProjectId,
  identity: RepositoryIdentity | null | undefined
): ThreadLinkedPullRequest | null => {
  const selector = sourceControlRepositorySelector(identity)
  if (!identity || selector === null) return null
  const isAzure = identity.provider === "azure-devops"
  const host = pullRequestHostOf(identity, identity.provider)?.toLowerCase()
  const azureKey = canonicalRepositoryKey(identity.canonicalKey.toLowerCase())
  const isOwn = (link: Link) => {
    if (!isAzure) {
      return link.host.toLowerCase() === host && link.repository.toLowerCase() === selector.toLowerCase()
    }
    const key = legacyThreadPullRequestKey(link, link.host)
    return canonicalRepositoryKey(`${key.host}/${key.repository}`) === azureKey
  }
  const chosen = resolveThreadCurrentPullRequestLink(links.filter(isOwn))
  if (chosen === null) return null
  const { number, repository, url } = chosen
  return { projectId, repository: isAzure ? selector : repository, number, url }
}

type ThreadPullRequestBadge = {
  readonly state: "draft" | "open" | "merged" | "closed"
} & (
  | { readonly kind: "stack"; readonly layers: number }
  | { readonly kind: "pull-request"; readonly others: number }
)

const badgeState = (links: Links): ThreadPullRequestBadge["state"] => {
  if (links.every(({ snapshot }) => snapshot?.state === "open" && snapshot.isDraft)) return "draft"
  if (links.some(isOpen)) return "open"
  return links.every(({ snapshot }) => snapshot?.state === "merged") ? "merged" : "closed"
}

export const resolveThreadPullRequestBadge = (links: Links | undefined): ThreadPullRequestBadge | null => {
  const visible = visibleThreadPullRequests(links ?? [])
  if (visible.length === 0) return null
  const state = badgeState(visible)
  return visible.length > 1 && resolveThreadPullRequestChains(visible).length === 1
    ? { kind: "stack", layers: visible.length, state }
    : { kind: "pull-request", others: visible.length - 1, state }
}

const namesOf = ({ number, repository, url }: Pick<Link, "number" | "repository" | "url">) => [
  `#${number}`,
  `${repository}#${number}`,
  url
]

/** The texts by which a thread is found through its pull requests. */
export const threadPullRequestSearchTerms = ({
  linkedPullRequest,
  pullRequests
}: {
  readonly pullRequests?: Links | undefined
  readonly linkedPullRequest?: ThreadLinkedPullRequest | null | undefined
}): ReadonlyArray<string> => {
  if (pullRequests !== undefined && pullRequests.length > 0) {
    return visibleThreadPullRequests(pullRequests).flatMap((link) => [
      ...namesOf(link),
      link.snapshot?.title ?? ""
    ])
  }
  return linkedPullRequest ? namesOf(linkedPullRequest) : []
}
