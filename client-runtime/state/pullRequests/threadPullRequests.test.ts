import { ProjectId } from "@quarnix/contracts/identifiers"
import type { ThreadPullRequestLink } from "@quarnix/contracts/orchestration/linkedPullRequests"
import { describe, expect, it } from "vitest"
import { threadPullRequestKeyOf } from "./pullRequestKeys.ts"
import {
  legacyLinkedPullRequestOf,
  legacyThreadPullRequestKey,
  resolveThreadCurrentPullRequest,
  resolveThreadPullRequestBadge,
  resolveThreadPullRequestChains,
  threadPullRequestSearchTerms
} from "./threadPullRequests.ts"

interface Parts extends Partial<Omit<ThreadPullRequestLink, "snapshot">> {
  readonly state?: "open" | "closed" | "merged"
  readonly isDraft?: boolean
  /** "head>base" */
  readonly branches?: string
  readonly activeAt?: string
}

const day = (date: number) => `2026-01-${String(date).padStart(2, "0")}T00:00:00.000Z`

const link = (number: number, parts: Parts = {}): ThreadPullRequestLink => {
  const { activeAt, branches = `h${number}>main`, isDraft = false, state = "open", ...fields } = parts
  const [headBranch = "", baseBranch = ""] = branches.split(">")
  return {
    host: "github.com",
    repository: "o/r",
    number,
    url: `https://github.com/o/r/pull/${number}`,
    source: "agent",
    linkedAt: day(number),
    stack: null,
    snapshot: {
      state,
      title: `T${number}`,
      headBranch,
      baseBranch,
      isDraft,
      updatedAt: activeAt ?? null,
      syncedAt: day(1)
    },
    ...fields
  }
}

const numbers = (links: ReadonlyArray<ThreadPullRequestLink>) => links.map(({ number }) => number).join()
const chains = (...links: ReadonlyArray<ThreadPullRequestLink>) =>
  resolveThreadPullRequestChains(links).map(({ kind, layers }) => `${kind} ${numbers(layers)}`)

describe("pull requests that build on one another", () => {
  const a = link(1, { branches: "a>main" })
  const b = link(2, { branches: "b>a" })
  const c = link(3, { branches: "c>b" })

  it("form a chain from the lowest up, whatever their order", () => {
    expect(chains(c, a, b)).toEqual(["derived 1,2,3"])
  })

  it("end where two have the same branch, and where branches lead in a circle", () => {
    expect(chains(a, link(9, { branches: "a>main" }), b)).toEqual(["derived 1", "derived 9", "derived 2"])
    expect(chains(link(1, { branches: "a>b" }), link(2, { branches: "b>a" }))).toEqual([
      "derived 1",
      "derived 2"
    ])
  })

  it("follow the service's own order where it keeps them as a stack", () => {
    const layers = [5, 4].map((number) => ({ number, headBranch: "x", state: "open" as const }))
    const stack = { kind: "native" as const, id: "s", number: 1, url: "u", base: "main", layers }
    expect(chains(link(4, { stack }), a, link(5, { stack }))).toEqual(["native 5,4", "derived 1"])
  })
})

it.each([
  ["the only open one", [link(1, { state: "merged" }), link(2)], "single 2"],
  [
    "the top of the only chain",
    [link(1, { state: "merged", branches: "a>main" }), link(2, { state: "merged", branches: "b>a" })],
    "single 2"
  ],
  [
    "the one last active",
    [link(1, { state: "closed", activeAt: day(9) }), link(2, { state: "merged" })],
    "single 1"
  ],
  ["all open ones, the last linked first", [link(1), link(3), link(2)], "stack 3,2,1"],
  ["none that was dismissed", [link(1, { source: "stack-dismissed" })], null]
] as const)("is at %s", (_, links, expected) => {
  const current = resolveThreadCurrentPullRequest(links)
  expect(
    current && `${current.kind} ${current.kind === "single" ? current.link.number : numbers(current.open)}`
  ).toBe(expected)
})

it.each([
  ["one open", [link(1)], { kind: "pull-request", others: 0, state: "open" }],
  ["one not read yet", [{ ...link(1), snapshot: null }], { kind: "pull-request", others: 0, state: "open" }],
  [
    "drafts",
    [link(1, { isDraft: true }), link(2, { isDraft: true })],
    { kind: "pull-request", others: 1, state: "draft" }
  ],
  [
    "a chain that is merged",
    [link(1, { branches: "a>main", state: "merged" }), link(2, { branches: "b>a", state: "merged" })],
    { kind: "stack", layers: 2, state: "merged" }
  ],
  [
    "merged and closed",
    [link(1, { state: "merged" }), link(2, { state: "closed" })],
    { kind: "pull-request", others: 1, state: "closed" }
  ],
  ["dismissed", [link(1, { source: "stack-dismissed" })], null]
] as const)("is marked for %s", (_, links, expected) => {
  expect(resolveThreadPullRequestBadge(links)).toEqual(expected)
})

it("knows a repository by all its names", () => {
  const keys = [
    ["SSH.dev.azure.com ", "v3/Org/Proj/Repo"],
    ["org.visualstudio.com", "DefaultCollection/proj/_git/repo"],
    ["org.visualstudio.com", "proj/_git/repo"],
    ["dev.azure.com", "org/proj/_git/repo"]
  ].map(([host = "", repository = ""]) => threadPullRequestKeyOf({ host, repository, number: 5 }))
  expect(new Set(keys)).toEqual(new Set(["dev.azure.com/org/proj/_git/repo#5"]))
})

it("speaks to older records in their terms", () => {
  expect(legacyThreadPullRequestKey({ repository: " O/R", number: 1, url: "?" })).toEqual({
    host: "unknown",
    repository: "o/r",
    number: 1
  })
  const projectId = ProjectId.make("p")
  const identity = {
    canonicalKey: "github.com/o/r",
    provider: "github",
    displayName: "O/R",
    locator: { source: "git-remote", remoteName: "origin", remoteUrl: "x" }
  } as const
  const links = [link(1), link(2, { repository: "o/other" })]
  expect(legacyLinkedPullRequestOf(links, projectId, identity)).toMatchObject({
    number: 1,
    repository: "o/r"
  })
  expect(legacyLinkedPullRequestOf(links, projectId, null)).toBe(null)
})

it("is found by number, repository, address and title, unless dismissed", () => {
  const linkedPullRequest = { ...link(7), projectId: ProjectId.make("p") }
  expect(threadPullRequestSearchTerms({ pullRequests: [link(1)], linkedPullRequest })).toEqual([
    "#1",
    "o/r#1",
    "https://github.com/o/r/pull/1",
    "T1"
  ])
  const dismissed = link(1, { source: "stack-dismissed" })
  expect(threadPullRequestSearchTerms({ pullRequests: [dismissed], linkedPullRequest })).toEqual([])
  expect(threadPullRequestSearchTerms({ pullRequests: [], linkedPullRequest })).toHaveLength(3)
})
