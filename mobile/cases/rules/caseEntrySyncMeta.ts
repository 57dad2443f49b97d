/** How up to date a case is on the phone, and how much is said in it. */
export const caseEntrySyncMeta = ({
  environmentLabel,
  latestLabel,
  offline,
  threadCount
}: {
  readonly environmentLabel: string
  readonly threadCount: number
  readonly latestLabel: string | null
  readonly offline: boolean
}) => ({
  statusLabel: `${environmentLabel} · ${offline ? "本机缓存可读" : "已同步"}`,
  dotTone: offline ? "amber" : "green",
  detailLine: `${threadCount} 个对话${latestLabel ? ` · 最近 ${latestLabel}` : ""}`
})
