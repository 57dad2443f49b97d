import { Pressable, View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"
import { useTouchTargetHitSlop } from "../touchTarget"

export interface EmptyStateProps {
  readonly title: string
  readonly detail?: string | undefined
  /** The button shows only with both its label and what it does. */
  readonly actionLabel?: string | undefined
  readonly onAction?: (() => void) | undefined
  /** Without a card around it, in the middle of an otherwise empty screen. */
  readonly variant?: "plain" | undefined
}

function ActionPill({
  label,
  onPress,
  className
}: {
  readonly label: string
  readonly onPress: () => void
  readonly className: string
}) {
  const touchTarget = useTouchTargetHitSlop()
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      {...touchTarget}
      className={joinClasses("rounded-full bg-primary active:opacity-70", className)}
    >
      <AppText className="font-orvel-bold text-sm text-primary-foreground">{label}</AppText>
    </Pressable>
  )
}

/** Says why a list is empty, and offers the way to fill it. */
export function EmptyState({ title, detail, actionLabel, onAction, variant }: EmptyStateProps) {
  const action = actionLabel && onAction ? { label: actionLabel, onPress: onAction } : null
  if (variant === "plain") {
    return (
      <View className="items-center p-8">
        <AppText className="text-center font-orvel-bold text-xl">{title}</AppText>
        {detail !== undefined && (
          <AppText className="mt-2 text-center text-base leading-normal text-foreground-muted">
            {detail}
          </AppText>
        )}
        {action && <ActionPill {...action} className="mt-5 px-5 py-3" />}
      </View>
    )
  }
  return (
    <View className="rounded-[22px] border border-border bg-card p-5">
      <AppText className="font-orvel-bold text-lg">{title}</AppText>
      {detail !== undefined && (
        <AppText className="mt-2 text-sm leading-relaxed text-foreground-muted">{detail}</AppText>
      )}
      {action && <ActionPill {...action} className="mt-4 self-start px-4 py-2.5" />}
    </View>
  )
}
