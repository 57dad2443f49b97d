import { EmptyScreen, WaitingScreen } from "../../../theme/views/EmptyState"

interface NothingToShowProps {
  readonly title: string
  /** Null while it is still on its way. */
  readonly reason: string | null
  readonly actionLabel?: string
  readonly onAction: () => void
}

/** In place of what a computer has not told, with a way to ask again. */
export const NothingToShow = ({ actionLabel = "重新加载", onAction, reason, title }: NothingToShowProps) =>
  reason === null ? (
    <WaitingScreen screenTitle={title} />
  ) : (
    <EmptyScreen screenTitle={title} title={reason} actionLabel={actionLabel} onAction={onAction} />
  )
