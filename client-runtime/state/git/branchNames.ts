import type { VcsRef } from "@quarnix/contracts/sourceControl/gitOperations"

const TEMPORARY =
  /^orvelcode\/(?:[0-9a-f]{8}|[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12})$/

/** A name such as "orvelcode/1a2b3c4d", for a worktree without a better name yet. `randomHex` writes two digits a byte. */
export const buildTemporaryWorktreeBranchName = (randomHex: (bytes: number) => string): string =>
  `orvelcode/${randomHex(4).toLowerCase()}`

export const isTemporaryWorktreeBranch = (name: string): boolean => TEMPORARY.test(name.trim().toLowerCase())

const LONGEST_FRAGMENT = 64
const WITHOUT_WORDS = "update"

const withoutEdges = (name: string): string => name.replaceAll(/^[/_-]+|[/_-]+$/g, "")

/** What git takes as part of a branch's name. Nothing is left of a title in Chinese. */
export const sanitizeBranchFragment = (text: string): string => {
  const name = text
    .toLowerCase()
    .replaceAll(/['"`]/g, "")
    .replaceAll(/[^a-z0-9/_]+/g, "-")
    .replaceAll(/\/+/g, "/")
  return withoutEdges(withoutEdges(name).slice(0, LONGEST_FRAGMENT)) || WITHOUT_WORDS
}

const FEATURE = "feature/"

export const sanitizeFeatureBranchName = (text: string): string => {
  const fragment = sanitizeBranchFragment(text)
  return fragment.startsWith(FEATURE) ? fragment : FEATURE + fragment
}

/** Gives a free name, with a number at its end if needed. "Fix" and "fix" are the same name: some disks mix them up. */
export const resolveAutoFeatureBranchName = (existing: ReadonlyArray<string>, preferred = ""): string => {
  const taken = new Set(existing.map((name) => name.toLowerCase()))
  const name = sanitizeFeatureBranchName(preferred)
  let free = name
  for (let number = 2; taken.has(free); number++) free = `${name}-${number}`
  return free
}

/** "origin/main" is called "main" here. */
export const deriveLocalBranchNameFromRemoteRef = (ref: string): string =>
  /^[^/]+\/(.+)$/.exec(ref)?.[1] ?? ref

/** Leaves out the branches of origin that also exist locally. */
export const dedupeRemoteBranchesWithLocalMatches = <
  Ref extends Pick<VcsRef, "name" | "isRemote" | "remoteName">
>(
  refs: ReadonlyArray<Ref>
): ReadonlyArray<Ref> => {
  const local = new Set(refs.filter(({ isRemote }) => isRemote !== true).map(({ name }) => name))
  return refs.filter(
    ({ isRemote, name, remoteName }) =>
      isRemote !== true || remoteName !== "origin" || !local.has(deriveLocalBranchNameFromRemoteRef(name))
  )
}
