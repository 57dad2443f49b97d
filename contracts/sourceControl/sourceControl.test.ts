import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import {
  GitCommandError,
  GitManagerServiceError,
  GitPreparePullRequestThreadResult,
  VcsListRefsInput
} from "./gitOperations.ts"
import { GitRunStackedActionInput } from "./gitStackedActions.ts"
import {
  PullRequestCommentInput,
  PullRequestListFilters,
  pullRequestHostOf,
  PullRequestReviewPosition,
  PullRequestUnavailableError,
  resolvePullRequestAuthorFilter
} from "./pullRequestActions.ts"
import { PullRequestListCursors, PullRequestReaction, PullRequestSummary } from "./pullRequestRecords.ts"
import { PullRequestActor } from "./pullRequests.ts"
import { ChangeRequest } from "./sourceControlProviders.ts"
import { VcsProcessExitError, VcsRemote } from "./versionControlProcess.ts"

const summary = {
  provider: "github",
  projectId: "p",
  repository: "o/r",
  number: 1,
  title: "t",
  url: "u",
  state: "open",
  headBranch: "h",
  baseBranch: "b",
  updatedAt: ""
}
const undatedChangeRequest = {
  provider: "gitlab",
  number: 1,
  title: "t",
  url: "",
  baseRefName: "b",
  headRefName: "h",
  state: "open"
}
const reference = { projectId: "p", repository: "o/r", number: 1 }
const remote = { name: "origin", url: "u", isPrimary: true }
const action = { actionId: "a", cwd: "/c", action: "commit" }

describe("records of version control and change requests", () => {
  it.each([
    [
      "an actor keeps its null fields",
      PullRequestActor,
      { login: " ann ", name: null, avatarUrl: null },
      true
    ],
    ["an actor needs the keys of its null fields", PullRequestActor, { login: "ann" }, false],
    [
      "nobody's reaction is not listed",
      PullRequestReaction,
      { content: "heart", count: 0, actors: [], viewerHasReacted: false },
      false
    ],
    ["a summary may lack its decision", PullRequestSummary, summary, true],
    ["a summary may have no decision", PullRequestSummary, { ...summary, reviewDecision: null }, true],
    ["mergeability is absent or known", PullRequestSummary, { ...summary, mergeability: null }, false],
    ["a full cursor", PullRequestListCursors, { a: "x".repeat(4096) }, true],
    ["a cursor too long", PullRequestListCursors, { a: "x".repeat(4097) }, false],
    ["a comment of blanks", PullRequestCommentInput, { ...reference, body: " " }, true],
    ["an empty comment", PullRequestCommentInput, { ...reference, body: "" }, false],
    [
      "ten empty groups of labels",
      PullRequestListFilters,
      { labels: Array.from({ length: 10 }, () => []) },
      true
    ],
    [
      "eleven groups of labels",
      PullRequestListFilters,
      { labels: Array.from({ length: 11 }, () => []) },
      false
    ],
    [
      "an unchanged line without a side",
      PullRequestReviewPosition,
      { kind: "context", oldLine: 1, newLine: 1 },
      false
    ],
    [
      "an option without a value",
      ChangeRequest,
      { ...undatedChangeRequest, updatedAt: { _tag: "None" } },
      true
    ],
    ["an option without its key", ChangeRequest, undatedChangeRequest, false],
    ["null is no option", VcsRemote, { ...remote, pushUrl: null }, false],
    [
      "an option holds its value to the rules",
      VcsRemote,
      { ...remote, pushUrl: { _tag: "Some", value: " " } },
      false
    ],
    ["the largest page of refs", VcsListRefsInput, { cwd: "/c", cursor: 0, limit: 200 }, true],
    ["a page of refs too large", VcsListRefsInput, { cwd: "/c", limit: 201 }, false],
    ["no list of files to commit", GitRunStackedActionInput, action, true],
    ["an empty list of files to commit", GitRunStackedActionInput, { ...action, filePaths: [] }, false]
  ] as const)("%s", (_, schema: Schema.ConstraintDecoder<unknown>, value, accepted) => {
    expect(Result.isSuccess(Schema.decodeUnknownResult(schema)(value))).toBe(accepted)
  })

  it("takes an older computer's prepared thread to be on the pull request's head", () => {
    const { title, url, number, state, headBranch, baseBranch } = summary
    const pullRequest = { title, url, number, state, headBranch, baseBranch }
    const result = { pullRequest, branch: "h", worktreePath: null }
    expect(Schema.decodeUnknownSync(GitPreparePullRequestThreadResult)(result).isOnPullRequestHead).toBe(true)
  })
})

describe("failures", () => {
  it("sends the fields of an error and computes its message on the other side", () => {
    const error = new GitCommandError({ operation: "pull", command: "git", cwd: "/c", detail: "refused" })
    const wire = Schema.encodeSync(GitManagerServiceError)(error)
    expect(wire).toEqual({
      _tag: "GitCommandError",
      operation: "pull",
      command: "git",
      cwd: "/c",
      detail: "refused"
    })
    const received = Schema.decodeUnknownSync(GitManagerServiceError)(JSON.parse(JSON.stringify(wire)))
    expect(received.message).toBe("Git command failed in pull (/c): refused")
  })

  it.each([
    ["glab", "not-found", "Merge request not found."],
    ["az", "not-found", "Pull request not found."],
    ["/usr/bin/gh", "not-found", "VCS resource not found."],
    ["gh", undefined, "Process exited with a non-zero status."]
  ] as const)(
    "says what the exit of %s (%s) means, and nothing of what it wrote",
    (command, kind, detail) => {
      const error = VcsProcessExitError.fromProcessExit(
        { operation: "view", command, cwd: "/c" },
        { exitCode: 1, stderr: "token=secret", stderrTruncated: false },
        kind
      )
      expect(error).toMatchObject({ detail, stderrLength: 12 })
      expect("failureKind" in error).toBe(kind !== undefined)
      expect(JSON.stringify(Schema.encodeSync(VcsProcessExitError)(error))).not.toContain("secret")
    }
  )

  it.each([
    ["cli-missing", undefined, /^The tool this host is read through/],
    ["cli-missing", "unknown", /^The tool this host is read through/],
    ["cli-unauthenticated", "azure-devops", /`az login`/],
    ["provider-unsupported", "github", /^Change requests cannot be browsed/]
  ] as const)("explains %s on %s", (reason, provider, text) => {
    const error = new PullRequestUnavailableError({ reason, ...(provider ? { provider } : {}) })
    expect(error.message).toMatch(text)
  })
})

it.each([
  ["GitHub.com/o/r", "github.com"],
  ["/o/r", "Fallback"],
  [" /o/r", "Fallback"],
  [undefined, "Fallback"]
])("finds the host of %s", (canonicalKey, host) => {
  const identity = canonicalKey === undefined ? undefined : { canonicalKey }
  expect(pullRequestHostOf(identity, "Fallback")).toBe(host)
})

it.each([
  [" @ME ", "ann", "ann"],
  ["@ME", " ", "@ME"],
  ["me", undefined, "me"],
  [" melissa", "ann", "melissa"]
])("reads the author filter %s", (author, viewer, login) => {
  expect(resolvePullRequestAuthorFilter(author, viewer)).toBe(login)
})
