import { Button } from "../../theme/views/Button"
import { EmptyState, Waiting } from "../../theme/views/EmptyState"
import type { CaseDetail } from "../data/useCaseDetail"

/** Shown in place of a part of a case that the phone does not have yet. Says that it is coming, or why it is not. */
export function NothingYet({
  online,
  source,
  what
}: {
  readonly source: CaseDetail<unknown>
  /** Name of the part, such as 材料. */
  readonly what: string
  /** True if the computer is connected. One that is away cannot be asked again. */
  readonly online: boolean
}) {
  const { error, loading, refresh } = source
  if (loading) return <Waiting text={`正在载入${what}…`} />
  return (
    error !== null && (
      <EmptyState title={error}>
        {online && (
          <Button className="mt-5" label="重试" spoken={`重试加载${what}`} onPress={() => void refresh()} />
        )}
      </EmptyState>
    )
  )
}
