import { EmptyState, Waiting } from "../../theme/views/EmptyState"
import type { CaseDetail } from "../data/useCaseDetail"

/** In place of a part of a case of which the phone knows nothing yet: that it is coming, or why not. */
export function NothingYet({
  loadingText,
  online,
  source
}: {
  readonly source: CaseDetail<unknown>
  readonly loadingText: string
  /** A computer that is away cannot be asked again. */
  readonly online: boolean
}) {
  const { error, loading, refresh } = source
  if (loading) return <Waiting text={loadingText} />
  return (
    error !== null && (
      <EmptyState title={error} actionLabel="重试" onAction={online ? () => void refresh() : undefined} />
    )
  )
}
