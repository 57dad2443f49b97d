import type { ReactNode } from "react"
import { ActivityIndicator, Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"

interface PickRowProps {
  readonly tile: ReactNode
  readonly title: string
  readonly detail?: string | undefined
  /** Undefined where nothing is chosen yet. */
  readonly isChosen?: boolean | undefined
  /** True if pressing the row leads to another page, and does not choose it yet. */
  readonly leadsOn?: boolean
  readonly isBusy?: boolean
  /** True while another row is being worked on. */
  readonly isDisabled?: boolean
  readonly isDimmed?: boolean
  readonly onPress: () => void
}

/** A case to choose, or what can be chosen in its place. */
export function PickRow(props: PickRowProps) {
  const { detail, isBusy = false, isChosen, isDimmed = false, isDisabled = false, leadsOn = false } = props
  const mark = isChosen ? "checkmark" : leadsOn ? "chevron.right" : null
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={detail ? `${props.title}，${detail}` : props.title}
      aria-busy={isBusy}
      {...(isChosen !== undefined && chosenState(isChosen))}
      disabled={isDisabled || isBusy}
      onPress={props.onPress}
      className={joinClasses(
        "mx-2 min-h-16 flex-row items-center gap-3 border-b border-separator px-2 py-3 active:bg-subtle",
        (isDimmed || isDisabled) && "opacity-55"
      )}
    >
      {props.tile}
      <View className="min-w-0 flex-1 gap-1">
        {/* Up to five lines: often only the end of a name tells one case from the next. */}
        <AppText numberOfLines={5} className="font-orvel-semibold text-base">
          {props.title}
        </AppText>
        {detail && (
          <AppText numberOfLines={3} className="text-sm text-foreground-muted">
            {detail}
          </AppText>
        )}
      </View>
      {isBusy && <ActivityIndicator size="small" colorClassName="accent-icon-muted" />}
      {mark !== null && !isBusy && (
        <SymbolView
          name={mark}
          size={isChosen ? 20 : 14}
          tintColorClassName={isChosen ? "accent-icon" : "accent-chevron"}
        />
      )}
    </Pressable>
  )
}
