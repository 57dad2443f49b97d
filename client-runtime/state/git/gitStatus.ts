import type {
  VcsStatusLocalResult,
  VcsStatusRemoteResult,
  VcsStatusResult,
  VcsStatusStreamEvent
} from "@quarnix/contracts/sourceControl/gitOperations"

const NO_REMOTE: VcsStatusRemoteResult = {
  hasUpstream: false,
  aheadCount: 0,
  behindCount: 0,
  aheadOfDefaultCount: 0,
  pr: null
}

const UNTOUCHED: VcsStatusLocalResult = {
  isRepo: true,
  hasPrimaryRemote: false,
  isDefaultRef: false,
  refName: null,
  hasWorkingTreeChanges: false,
  workingTree: { files: [], insertions: 0, deletions: 0 }
}

export const mergeGitStatusParts = (
  local: VcsStatusLocalResult,
  remote: VcsStatusRemoteResult | null
): VcsStatusResult => ({ ...local, ...(remote ?? NO_REMOTE) })

const partsOf = ({
  aheadCount,
  aheadOfDefaultCount,
  behindCount,
  hasUpstream,
  pr,
  ...local
}: VcsStatusResult): { readonly local: VcsStatusLocalResult; readonly remote: VcsStatusRemoteResult } => ({
  local,
  remote: {
    hasUpstream,
    aheadCount,
    behindCount,
    pr,
    ...(aheadOfDefaultCount !== undefined && { aheadOfDefaultCount })
  }
})

/** The status after one more event. An event replaces the local half, the remote half or both; the other half stays. */
export const applyGitStatusStreamEvent = (
  current: VcsStatusResult | null,
  event: VcsStatusStreamEvent
): VcsStatusResult => {
  const { local, remote } = current === null ? { local: UNTOUCHED, remote: null } : partsOf(current)
  switch (event._tag) {
    case "snapshot":
      return mergeGitStatusParts(event.local, event.remote)
    case "localUpdated":
      return mergeGitStatusParts(event.local, remote)
    case "remoteUpdated":
      return mergeGitStatusParts(local, event.remote)
  }
}
