import { EmptyScreen, WaitingScreen } from "../../../theme/views/EmptyState"

interface NothingToShowProps {
  readonly title: string
  /** Why there is nothing. Null while the computer's answer is still on its way. */
  readonly reason: string | null
  readonly actionLabel?: string
  readonly onAction: () => void
}

/** Stands in place of a review that the computer has not sent, with a button to ask again. */
export const NothingToShow = ({ actionLabel = "重新加载", onAction, reason, title }: NothingToShowProps) =>
  reason === null ? (
    <WaitingScreen screenTitle={title} />
  ) : (
    <EmptyScreen screenTitle={title} title={reason} actionLabel={actionLabel} onAction={onAction} />
  )
