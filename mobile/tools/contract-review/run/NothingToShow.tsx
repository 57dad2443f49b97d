import { ActivityIndicator, View } from "react-native"
import { EmptyState } from "../../../theme/views/EmptyState"
import { Screen } from "../../../theme/views/Screen"

interface NothingToShowProps {
  readonly title: string
  /** Null while it is still on its way. */
  readonly reason: string | null
  readonly actionLabel?: string
  readonly onAction: () => void
}

/** In place of what a computer has not told, with a way to ask again. */
export function NothingToShow({ actionLabel = "重新加载", onAction, reason, title }: NothingToShowProps) {
  return (
    <Screen title={title}>
      <View className="min-h-80 justify-center">
        {reason === null ? (
          <ActivityIndicator accessibilityLabel="正在加载" />
        ) : (
          <EmptyState variant="plain" title={reason} actionLabel={actionLabel} onAction={onAction} />
        )}
      </View>
    </Screen>
  )
}
