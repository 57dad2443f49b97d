import { Pressable, useWindowDimensions } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { ConnectionStatusDot } from "./ConnectionStatusDot"
import type { TabEnvironment } from "./tabEnvironments"

/** The chip's greatest width, with letters of the usual size. */
const WIDEST = 210
/** Both margins of the page together. */
const MARGINS = 32

interface ComputerChipProps {
  /** The computer on the chip. Without one, a press adds a computer. */
  readonly computer?: Pick<TabEnvironment, "connectionState" | "fullName">
  /** What a press does with the computer. */
  readonly action?: string
  readonly isSelected?: boolean
  readonly onPress: () => void
}

/** A computer in a row of them, and whether it is connected. */
export function ComputerChip({ action = "添加电脑", computer, isSelected, onPress }: ComputerChipProps) {
  const { fontScale, width } = useWindowDimensions()
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={computer === undefined ? action : `${action} ${computer.fullName}`}
      {...(isSelected !== undefined && chosenState(isSelected))}
      onPress={onPress}
      style={{ maxWidth: Math.min(WIDEST * fontScale, width - MARGINS) }}
      className={joinClasses(
        "min-h-11 flex-row items-center gap-2 rounded-full border border-border px-3.5 active:opacity-70",
        isSelected && "border-primary bg-card"
      )}
    >
      <SymbolView
        name={computer === undefined ? "plus" : "desktopcomputer"}
        size={15}
        tintColorClassName="accent-icon"
      />
      <AppText numberOfLines={1} className="shrink font-orvel-medium text-sm">
        {computer?.fullName ?? action}
      </AppText>
      {computer !== undefined && (
        <ConnectionStatusDot
          state={computer.connectionState === "connected" ? "connected" : "available"}
          pulse={false}
          size={7}
        />
      )}
    </Pressable>
  )
}
