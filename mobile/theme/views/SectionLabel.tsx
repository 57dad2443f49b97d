import { View } from "react-native"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"

/** The small title over cards, chips or fields that belong together. */
export function SectionLabel({
  className,
  note,
  title
}: {
  readonly title: string
  /** Shown across from the title. */
  readonly note?: string | undefined
  readonly className?: string | undefined
}) {
  return (
    <View className={joinClasses("flex-row flex-wrap items-baseline gap-x-3 px-2", className)}>
      <AppText accessibilityRole="header" className="font-orvel-medium text-sm text-foreground-muted">
        {title}
      </AppText>
      {note !== undefined && (
        <AppText className="ml-auto max-w-full text-xs text-foreground-muted">{note}</AppText>
      )}
    </View>
  )
}
