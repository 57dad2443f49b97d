import type { EnvironmentShellSummary } from "@quarnix/client-runtime/state/shell/shellAtoms"
import { relativeTime } from "../theme/relativeTime"

/** Says how old a list is that is not live; nothing for one that is. */
export const freshnessText = (
  { hasLiveShell, hasSynchronizingShell, latestSnapshotUpdatedAt }: EnvironmentShellSummary,
  now: number
): string | null => {
  if (latestSnapshotUpdatedAt === null || hasLiveShell) return null
  const shown = `显示的是${relativeTime(latestSnapshotUpdatedAt, now)}的内容`
  return hasSynchronizingShell ? `正在更新，${shown}` : `电脑未连接，${shown}`
}
