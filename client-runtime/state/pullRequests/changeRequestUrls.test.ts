import type { RepositoryIdentity } from "@quarnix/contracts/environment/environmentDescriptor"
import { expect, it } from "vitest"
import {
  changeRequestRepositoryUrl,
  changeRequestUrlFor,
  gitHubPullRequestBrowserUrl,
  matchesLinkedPullRequestUrl,
  parseChangeRequestUrl,
  pullRequestCandidateUrlFromReferenceAutolink,
  siblingPullRequestUrl
} from "./changeRequestUrls.ts"
import {
  detectSourceControlProviderFromRemoteUrl,
  isSshRemoteUrl,
  sourceControlRepositorySelector
} from "./codeHosts.ts"

it.each([
  ["https://github.com/O/r/pull/12/files?w=1", "github.com o/r 12"],
  ["https://GitHub.firm.test:8443/o/r/pull/12", "github.firm.test o/r 12"],
  ["https://github.com/o/r/pull/0", null],
  ["https://github.com/o/r/pull/12x", null],
  ["https://github.com/o/r/Pull/12", null],
  ["https://github.com/o/r/-/merge_requests/3", null],
  ["https://code.firm.test/g/sub/p/-/merge_requests/3", "code.firm.test g/sub/p 3"],
  ["https://bitbucket.org/w/r/pull-requests/4/diff", "bitbucket.org w/r 4"],
  ["https://dev.azure.com/org/proj/_git/Repo/pullrequest/5", "dev.azure.com org/proj/_git/repo 5"],
  ["https://org.visualstudio.com/_git/repo/pullrequest/5", "org.visualstudio.com _git/repo 5"],
  ["https://code.firm.test/o/r/pull/1", null],
  ["https://github.com/o/r/pull/9007199254740993", null],
  ["ftp://github.com/o/r/pull/1", null],
  ["o/r#1", null]
])("reads %s as %s", (text, expected) => {
  const found = parseChangeRequestUrl(text)
  expect(found && `${found.host} ${found.repository} ${found.number}`).toBe(expected)
})

it("leads from one change request to its repository and its neighbours", () => {
  const merge = "https://git.firm.test/G/p/-/merge_requests/3/diffs?x=1#y"
  expect(siblingPullRequestUrl(merge, 7)).toBe("https://git.firm.test/g/p/-/merge_requests/7")
  expect(siblingPullRequestUrl(merge, 0)).toBe(null)
  expect(changeRequestRepositoryUrl(merge)).toBe("https://git.firm.test/G/p")
  expect(changeRequestRepositoryUrl("https://github.com/o/r/pull/5/files?w=1")).toBe("https://github.com/o/r")
  expect(pullRequestCandidateUrlFromReferenceAutolink("https://github.com/o/r/issues/9#c")).toBe(
    "https://github.com/o/r/pull/9#c"
  )
})

it.each([
  ["https://github.com/O/R/pull/12/files#d", true],
  ["https://github.com/o/r/pull/13", false],
  ["https://github.com/o/other/pull/12", false],
  ["https://github.firm.test/o/r/pull/12", false],
  ["o/r#12", false]
])("%s is the linked pull request: %s", (text, expected) => {
  expect(matchesLinkedPullRequestUrl({ url: "https://github.com/o/r/pull/12" }, text)).toBe(expected)
})

it("matches nothing to a link that is none", () => {
  expect(matchesLinkedPullRequestUrl({ url: "?" }, "?")).toBe(false)
})

it("writes the address of a change request for each service", () => {
  expect(changeRequestUrlFor("azure-devops", "Org.visualstudio.com", "Proj/_git/Repo", 5)).toBe(
    "https://dev.azure.com/org/proj/_git/repo/pullrequest/5"
  )
  expect(changeRequestUrlFor("unknown", "h", "o/r", 5)).toBe(null)
})

const identity = (
  fields: Partial<RepositoryIdentity>,
  remoteUrl = "git@github.com:o/r.git"
): RepositoryIdentity => ({
  canonicalKey: "github.com/o/r",
  locator: { source: "git-remote", remoteName: "origin", remoteUrl },
  ...fields
})

it.each([
  ["o/r", "git@github.com:o/r.git", "https://github.com/o/r/pull/3"],
  ["o/r", "https://user:token@github.firm.test:81/o/r", "https://github.firm.test:81/o/r/pull/3"],
  ["o/r?x#y", "", "https://github.com/o/r%3Fx%23y/pull/3"],
  ["../r", "", null],
  ["o/r/x", "", null]
])("opens pull request 3 of %s from %j at %s", (repository, remoteUrl, expected) => {
  expect(gitHubPullRequestBrowserUrl(identity({ provider: "github" }, remoteUrl), repository, 3)).toBe(
    expected
  )
})

it.each([
  ["git@github.com:o/r.git", "github GitHub https://github.com"],
  ["https://api.github.com/o/r", "github GitHub Self-Hosted https://api.github.com"],
  ["https://gitlab.firm.test/o/r", "gitlab GitLab Self-Hosted https://gitlab.firm.test"],
  ["https://github.gitlab.test/o/r", "github GitHub Self-Hosted https://github.gitlab.test"],
  ["git@ssh.dev.azure.com:v3/o/p/r", "azure-devops Azure DevOps https://ssh.dev.azure.com"],
  ["ssh://git@code.firm.test:2222/o/r", "unknown code.firm.test:2222 https://code.firm.test:2222"],
  [" ", null],
  ["/srv/git/r", null]
])("knows the service of %j", (remote, expected) => {
  const found = detectSourceControlProviderFromRemoteUrl(remote)
  expect(found && `${found.kind} ${found.name} ${found.baseUrl}`).toBe(expected)
})

it.each([
  [{ displayName: "o/r", owner: "x", name: "y" }, "o/r"],
  [{ owner: "o", name: "r" }, "o/r"],
  [{ owner: "o" }, null],
  [{ provider: "azure-devops", displayName: "org/proj/_git/repo" }, "repo"]
])("selects the repository of %j by %j", (fields, expected) => {
  expect(sourceControlRepositorySelector(identity(fields))).toBe(expected)
})

it.each([
  [" git@github.com:o/r.git", true],
  ["SSH://git@code.firm.test:2222/o/r", true],
  ["https://git@github.com/o/r", false],
  ["/srv/git/r", false]
])("%j is reached with a key: %s", (remote, expected) => {
  expect(isSshRemoteUrl(remote)).toBe(expected)
})
