import { View } from "react-native"
import { AppText } from "../text/AppText"
import { Button } from "./Button"
import type { EmptyStateProps } from "./EmptyState"

/** What `EmptyState` says, as one card among others. */
export function EmptyCard({ actionLabel, detail, onAction, title }: Omit<EmptyStateProps, "children">) {
  return (
    <View className="rounded-[22px] border-continuous border border-border bg-card p-5">
      <AppText accessibilityRole="header" className="font-orvel-bold text-lg">
        {title}
      </AppText>
      {detail !== undefined && (
        <AppText selectable className="mt-2 text-sm leading-relaxed text-foreground-muted">
          {detail}
        </AppText>
      )}
      {actionLabel && onAction && (
        <Button className="mt-4 self-start" label={actionLabel} onPress={onAction} />
      )}
    </View>
  )
}
