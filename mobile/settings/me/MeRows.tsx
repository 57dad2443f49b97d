import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { Rows } from "../../theme/views/rows/RowGroup"

export function MeFlatGroup({ children }: { readonly children: ReactNode }) {
  return (
    <View className="border-b border-border-subtle">
      <Rows>{children}</Rows>
    </View>
  )
}

/** A line between two rows. It begins under the texts and not under the icons. */
export function RowDivider() {
  return <View className="absolute top-0 right-0 left-8 h-px bg-border-subtle" />
}

interface MeFlatRowProps {
  readonly title: string
  readonly subtitle?: string | null | undefined
  readonly value?: string | null | undefined
  readonly icon?: SymbolName | undefined
  /** Drawn in place of the icon. */
  readonly iconElement?: ReactNode
  readonly right?: ReactNode
  readonly showChevron?: boolean
  readonly onPress?: (() => void) | undefined
  readonly disabled?: boolean
  readonly accessibilityLabel?: string | undefined
}

/** One line of the page. With `onPress` all of it is a button; without, `right` keeps its own controls. */
export function MeFlatRow({
  accessibilityLabel,
  disabled = false,
  icon,
  iconElement,
  onPress,
  right,
  showChevron = false,
  subtitle,
  title,
  value
}: MeFlatRowProps) {
  const classes = joinClasses(
    "flex-row items-center gap-3 py-2",
    subtitle ? "min-h-[60px]" : "min-h-[50px]",
    disabled && "opacity-45"
  )
  const content = (
    <>
      <RowDivider />
      <View className="w-5 items-center">
        {iconElement ??
          (icon !== undefined && <SymbolView name={icon} size={20} tintColorClassName="accent-icon-muted" />)}
      </View>
      {/* With large letters, a value that has no room beside its title gets a line of its own. */}
      <View className="min-w-0 flex-1 flex-row flex-wrap items-center gap-x-3">
        <View className={joinClasses("gap-0.5", subtitle ? "min-w-0 grow basis-[45%]" : "max-w-full grow")}>
          <AppText numberOfLines={2} className="text-base">
            {title}
          </AppText>
          {subtitle ? (
            <AppText numberOfLines={2} className="text-xs text-foreground-muted">
              {subtitle}
            </AppText>
          ) : null}
        </View>
        {value ? (
          <AppText className="ml-auto max-w-full text-right text-sm text-foreground-muted tabular-nums">
            {value}
          </AppText>
        ) : null}
      </View>
      {right}
      {showChevron && <SymbolView name="chevron.right" size={14} tintColorClassName="accent-chevron" />}
    </>
  )
  if (onPress === undefined) return <View className={classes}>{content}</View>
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(classes, "active:opacity-70")}
    >
      {content}
    </Pressable>
  )
}

/** The button at the end of a row. */
export function RowButton({
  accessibilityLabel,
  disabled = false,
  label,
  onPress
}: {
  readonly label: string
  readonly accessibilityLabel: string
  readonly disabled?: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "min-h-11 justify-center rounded-full bg-subtle px-4 active:opacity-70",
        disabled && "opacity-40"
      )}
    >
      <AppText className="font-orvel-medium text-sm tabular-nums">{label}</AppText>
    </Pressable>
  )
}
