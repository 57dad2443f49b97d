import type {
  VcsStatusLocalResult,
  VcsStatusRemoteResult
} from "@quarnix/contracts/sourceControl/gitOperations"
import { expect, it } from "vitest"
import {
  buildTemporaryWorktreeBranchName,
  dedupeRemoteBranchesWithLocalMatches,
  isTemporaryWorktreeBranch,
  resolveAutoFeatureBranchName,
  sanitizeBranchFragment,
  sanitizeFeatureBranchName
} from "./branchNames.ts"
import { applyGitStatusStreamEvent } from "./gitStatus.ts"
import {
  normalizeGitRemoteUrl,
  parseGitHubRepositoryNameWithOwnerFromRemoteUrl,
  parseOriginUrlFromGitConfig
} from "./remoteAddresses.ts"

it.each([
  [buildTemporaryWorktreeBranchName((bytes) => "A1B2C3D4".slice(0, 2 * bytes)), true],
  [" ORVELCODE/a1b2c3d4 ", true],
  ["orvelcode/0b0e4c3e-5a53-4f0b-9d3c-0123456789ab", true],
  ["orvelcode/0b0e4c3e-5a53-1f0b-9d3c-0123456789ab", false],
  ["orvelcode/a1b2c3d", false],
  ["orvelcode/a1b2c3d4e", false],
  ["feature/a1b2c3d4", false]
])("%j is a worktree's first branch: %s", (name, expected) => {
  expect(isTemporaryWorktreeBranch(name)).toBe(expected)
})

it.each([
  ["  My Feature!! ", "my-feature"],
  ["it's `done`", "its-done"],
  ["a - b//c_d", "a-b/c_d"],
  ["../. /", "update"],
  ["张伟诉远景", "update"],
  [`${"a".repeat(63)} ${"b".repeat(36)}`, "a".repeat(63)]
])("names a branch after %j", (text, expected) => {
  expect(sanitizeBranchFragment(text)).toBe(expected)
})

it("finds a name that no feature has yet", () => {
  expect(resolveAutoFeatureBranchName(["Feature/Update", "feature/update-2"])).toBe("feature/update-3")
  expect(resolveAutoFeatureBranchName(["feature/fees"], "Fees")).toBe("feature/fees-2")
  expect(sanitizeFeatureBranchName("Feature/Fees")).toBe("feature/fees")
})

it("lists a branch once that is here and at origin", () => {
  const remote = (name: string) => ({ name, isRemote: true, remoteName: name.split("/")[0]! })
  const refs = [{ name: "fix/fees" }, remote("origin/fix/fees"), remote("origin/main"), remote("up/fix/fees")]
  expect(dedupeRemoteBranchesWithLocalMatches(refs).map(({ name }) => name)).toEqual([
    "fix/fees",
    "origin/main",
    "up/fix/fees"
  ])
})

it.each([
  ["https://user:token@Code.firm.test/O/R.git/", "code.firm.test/o/r"],
  ["ssh://git@code.firm.test:2222/o/r.git", "code.firm.test/o/r"],
  ["git@code.firm.test:o/r.GIT", "code.firm.test/o/r"],
  ["git@code.firm.test:r", "git@code.firm.test:r"],
  ["https://code.firm.test/r", "https://code.firm.test/r"],
  ["https://[", "https://["],
  ["/srv/git/r.git", "/srv/git/r"]
])("%s leads to %s", (remote, expected) => {
  expect(normalizeGitRemoteUrl(remote)).toBe(expected)
})

it.each([
  ["git@github.com:O/r.git", "O/r"],
  ["ssh://github.com/o/r", "o/r"],
  ["https://GitHub.com/o/r.js/", "o/r.js"],
  ["https://github.com/o/r/issues", null],
  ["https://github.com.firm.test/o/r", null],
  [undefined, null]
])("%s is %s on GitHub", (remote, expected) => {
  expect(parseGitHubRepositoryNameWithOwnerFromRemoteUrl(remote)).toBe(expected)
})

it.each([
  ["origin before others", '[remote "up"]\nurl = u\n[remote "origin"]\n\turl = o\nurl = second', "o"],
  ["the first of the others", '[remote "up"]\r\nurl =\r\nurl = u\r\n[remote "b"]\r\nurl = b', "u"],
  ["what stands in quotes", '[ Remote.Origin ] ; ours\nURL="a #b" # not this', "a #b"],
  ["a line that goes on", String.raw`[remote "origin"]` + "\nurl = a\\\n  b\\\\c", String.raw`ab\c`],
  ["no other section", '[remote "origin"]\n# url = x\n[branch "main"]\nurl = y', null]
])("reads from a config %s", (_, config, expected) => {
  expect(parseOriginUrlFromGitConfig(config)).toBe(expected)
})

it("keeps the half of a status that an event says nothing of, and nothing old in the other", () => {
  const local: VcsStatusLocalResult = {
    isRepo: true,
    sourceControlProvider: { kind: "github", name: "GitHub", baseUrl: "https://github.com" },
    hasPrimaryRemote: true,
    isDefaultRef: true,
    refName: "main",
    hasWorkingTreeChanges: false,
    workingTree: { files: [], insertions: 0, deletions: 0 }
  }
  const remote: VcsStatusRemoteResult = { hasUpstream: true, aheadCount: 1, behindCount: 2, pr: null }
  const known = applyGitStatusStreamEvent(null, { _tag: "snapshot", local, remote })
  const { sourceControlProvider: _, ...moved } = { ...local, refName: "fees" }
  expect(applyGitStatusStreamEvent(known, { _tag: "localUpdated", local: moved })).toEqual({
    ...moved,
    ...remote
  })
  expect(applyGitStatusStreamEvent(known, { _tag: "remoteUpdated", remote: null })).toMatchObject({
    refName: "main",
    hasUpstream: false,
    aheadOfDefaultCount: 0
  })
  expect(applyGitStatusStreamEvent(null, { _tag: "remoteUpdated", remote })).toMatchObject({
    isRepo: true,
    refName: null,
    behindCount: 2
  })
})
