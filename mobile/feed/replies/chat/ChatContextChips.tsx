import { Pressable, View } from "react-native"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { GivesWay } from "../../../theme/views/GivesWay"

interface ChipProps {
  readonly icon: SymbolName
  readonly label: string
  readonly accessibilityLabel?: string
  readonly className?: string
  readonly onPress: (() => void) | undefined
}

const Chip = ({ accessibilityLabel, className, icon, label, onPress }: ChipProps) => (
  <Pressable
    disabled={onPress === undefined}
    accessibilityRole={onPress === undefined ? "text" : "button"}
    accessibilityLabel={accessibilityLabel ?? label}
    hitSlop={7}
    {...(onPress && { onPress })}
    className={joinClasses(
      "min-h-[30px] min-w-0 flex-row items-center gap-1.5 rounded-full border border-border bg-card px-3 py-1 active:opacity-70",
      className
    )}
  >
    <SymbolView name={icon} size={13} tintColorClassName="accent-icon-muted" />
    {/* Often only the end of a case's name tells two cases apart. */}
    <AppText numberOfLines={2} className="shrink text-xs text-foreground-muted">
      {label}
    </AppText>
  </Pressable>
)

interface ChatContextChipsProps {
  readonly caseTitle?: string | undefined
  readonly onPressCase?: (() => void) | undefined
  readonly materialCount: number
  /** True if earlier messages, which are not loaded yet, may refer to more materials. */
  readonly mayHaveMoreMaterials?: boolean
  readonly onPressMaterials?: (() => void) | undefined
}

/** What the next message is about, above the field in which it is written, where there is room. */
export function ChatContextChips(props: ChatContextChipsProps) {
  const { materialCount, mayHaveMoreMaterials, onPressCase, onPressMaterials } = props
  const caseTitle = props.caseTitle?.trim() ?? ""
  if (caseTitle === "" && materialCount <= 0) return null
  return (
    <GivesWay>
      <View className="mb-2 flex-row gap-2">
        {caseTitle !== "" && (
          <Chip
            icon="briefcase.case"
            className="shrink"
            label={caseTitle}
            accessibilityLabel={`案件：${caseTitle}`}
            onPress={onPressCase}
          />
        )}
        {materialCount > 0 && (
          <Chip
            icon="doc.plain"
            label={`${mayHaveMoreMaterials ? "至少 " : ""}${materialCount} 份材料`}
            onPress={onPressMaterials}
          />
        )}
      </View>
    </GivesWay>
  )
}
