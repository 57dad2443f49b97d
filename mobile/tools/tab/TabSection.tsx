import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { SectionHeading } from "../../theme/views/SectionHeading"

/** A heading with what belongs under it. */
export function TabSection({
  action,
  children,
  title
}: {
  readonly title: string
  /** Stands beside the heading. */
  readonly action?: ReactNode
  readonly children: ReactNode
}) {
  return (
    <View className="gap-1">
      <SectionHeading title={title}>{action}</SectionHeading>
      {children}
    </View>
  )
}

export function RoundSymbol({
  isFaint = false,
  name
}: {
  readonly name: SymbolName
  readonly isFaint?: boolean
}) {
  return (
    <View className="h-10 w-10 items-center justify-center rounded-full bg-subtle">
      <SymbolView name={name} size={20} tintColorClassName={isFaint ? "accent-icon-subtle" : "accent-icon"} />
    </View>
  )
}

const CHEVRON = (
  <SymbolView name="chevron.right" size={16} weight="semibold" tintColorClassName="accent-chevron" />
)

/** A line of a section. Without `onPress` it only tells. */
export function TabRow({
  busy = false,
  children,
  label,
  leading,
  onPress,
  trailing = CHEVRON
}: {
  readonly label: string
  readonly leading: ReactNode
  readonly trailing?: ReactNode
  readonly busy?: boolean
  readonly onPress?: () => void
  readonly children: ReactNode
}) {
  const content = (
    <>
      {leading}
      <View className="min-w-0 flex-1 gap-0.5">{children}</View>
      {trailing}
    </>
  )
  const look = "min-h-15 flex-row items-center gap-3 py-2"
  return onPress === undefined ? (
    <View accessible accessibilityRole="text" accessibilityLabel={label} className={look}>
      {content}
    </View>
  ) : (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={busy}
      disabled={busy}
      onPress={onPress}
      className={joinClasses(look, "active:opacity-65", busy && "opacity-45")}
    >
      {content}
    </Pressable>
  )
}
