import { Pressable, View } from "react-native"
import { joinClasses } from "../../joinClasses"
import { ThemedSwitch } from "../ThemedSwitch"
import { ROW, RowLabel, type RowLabelProps } from "./rowParts"

interface SwitchRowProps extends RowLabelProps {
  readonly value: boolean
  readonly disabled?: boolean | undefined
  readonly onValueChange: (value: boolean) => void
}

/** A row that is on or off. A touch anywhere on it changes that. */
export function SwitchRow({ disabled = false, onValueChange, value, ...label }: SwitchRowProps) {
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
      className={joinClasses(ROW, "outline-none active:bg-subtle")}
    >
      <RowLabel {...label} isAlone />
      {/* A touch on the switch is one on the row, or it would count twice. */}
      <View pointerEvents="none">
        <ThemedSwitch
          accessibilityLabel={label.label}
          disabled={disabled}
          value={value}
          onValueChange={onValueChange}
        />
      </View>
    </Pressable>
  )
}
