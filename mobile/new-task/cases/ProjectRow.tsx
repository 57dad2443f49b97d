import type { ReactNode } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"

interface ProjectRowProps {
  readonly icon: ReactNode
  readonly title: string
  readonly detail?: string | undefined
  /** Rows of one card: the first and the last round its corners. */
  readonly isFirst: boolean
  readonly isLast: boolean
  readonly selected?: boolean
  readonly busy?: boolean
  /** Another row is being worked on. */
  readonly disabled?: boolean
  /** It can be chosen, and waits for its computer. */
  readonly dimmed?: boolean
  readonly onPress: () => void
}

/** A case to choose. */
export function ProjectRow(props: ProjectRowProps) {
  const {
    busy = false,
    detail,
    dimmed = false,
    disabled = false,
    isFirst,
    isLast,
    selected = false,
    title
  } = props
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={detail === undefined ? title : `${title}，${detail}`}
      aria-busy={busy}
      {...chosenState(selected)}
      disabled={disabled || busy}
      onPress={props.onPress}
      className={joinClasses(
        "min-h-16 flex-row items-center gap-3.5 border-t border-border-subtle bg-card px-4 py-2.5 active:bg-subtle",
        isFirst && "rounded-t-[24px] border-t-0",
        isLast && "rounded-b-[24px]",
        (dimmed || disabled) && "opacity-55"
      )}
    >
      {props.icon}
      <View className="min-w-0 flex-1">
        <AppText numberOfLines={2} className="font-orvel-semibold text-base">
          {title}
        </AppText>
        {detail !== undefined && <AppText className="text-sm text-foreground-muted">{detail}</AppText>}
      </View>
      {busy ? (
        <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
      ) : (
        <SymbolView
          name={selected ? "checkmark" : "chevron.right"}
          size={selected ? 18 : 14}
          tintColorClassName={selected ? "accent-icon" : "accent-icon-subtle"}
        />
      )}
    </Pressable>
  )
}
