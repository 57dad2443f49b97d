/** The line below a case's name, where its computer keeps no register of cases. */
export const caseEntrySubline = ({
  environmentLabel,
  latestLabel,
  threadCount
}: {
  readonly threadCount: number
  readonly latestLabel?: string | null | undefined
  readonly environmentLabel?: string | undefined
}): string =>
  [`${threadCount} 个会话`, latestLabel && `最近 ${latestLabel}`, environmentLabel]
    .filter(Boolean)
    .join(" · ")
