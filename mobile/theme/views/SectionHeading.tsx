import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../icons/SymbolView"
import { joinClasses } from "../joinClasses"
import { AppText } from "../text/AppText"
import { useTouchTargetHitSlop } from "../touchTarget"

function Link({ label, onPress }: { readonly label: string; readonly onPress: () => void }) {
  const touchTarget = useTouchTargetHitSlop()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      {...touchTarget}
      className="flex-row items-center gap-0.5 active:opacity-60"
    >
      <AppText className="text-sm text-foreground-muted">{label}</AppText>
      <SymbolView name="chevron.right" size={12} tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

interface SectionHeadingProps {
  readonly title: string
  /** How many entries the section has. */
  readonly count?: number
  /** A link to all entries. */
  readonly action?: { readonly label: string; readonly onPress: () => void } | undefined
  readonly note?: string | null
  /** Shown across from the title, where neither a link nor a note will do. */
  readonly children?: ReactNode
  readonly className?: string
}

/** The heading of a part of a page that lies on the screen itself. A card has a `SectionLabel` instead. */
export function SectionHeading({ action, children, className, count, note, title }: SectionHeadingProps) {
  return (
    <View className={joinClasses("mb-1 flex-row flex-wrap items-baseline gap-x-2", className)}>
      <AppText accessibilityRole="header" className="shrink font-orvel-bold text-lg">
        {title}
      </AppText>
      {count !== undefined && (
        <AppText className="text-base tabular-nums text-foreground-muted">{count}</AppText>
      )}
      {/* With large letters, this part gets a line of its own. */}
      <View className="max-w-full grow items-end">
        {action && <Link {...action} />}
        {note && <AppText className="text-sm text-foreground-muted">{note}</AppText>}
        {children}
      </View>
    </View>
  )
}
