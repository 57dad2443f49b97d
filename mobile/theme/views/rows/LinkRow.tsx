import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../icons/SymbolView"
import { joinClasses } from "../../joinClasses"
import { FittingText } from "../../text/FittingText"
import { ROW, RowLabel, type RowLabelProps } from "./rowParts"

interface LinkRowProps extends RowLabelProps {
  /** What is chosen so far. */
  readonly value?: string | undefined
  readonly valueLines?: number | undefined
  /** Shown while nothing is chosen. */
  readonly placeholder?: string | undefined
  /** Shown before the value. */
  readonly mark?: ReactNode
  /** Whether the row is open, if it opens something below itself. Left out for rows that lead elsewhere. */
  readonly isOpen?: boolean | undefined
  readonly disabled?: boolean | undefined
  /** What a screen reader says, where it is to say more than the row. */
  readonly spoken?: string | undefined
  readonly className?: string | undefined
  readonly onPress: () => void
}

/** A row that leads to a page or to a choice. A screen reader reads out all of it. */
export function LinkRow({
  className,
  disabled = false,
  isOpen,
  mark,
  onPress,
  placeholder,
  spoken,
  value,
  valueLines = 2,
  ...label
}: LinkRowProps) {
  const text = value || placeholder
  // A description needs more room than the value.
  const isDescribed = Boolean(label.description)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={spoken}
      {...(isOpen !== undefined && { "aria-expanded": isOpen })}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(ROW, "active:bg-subtle", disabled && "opacity-45", className)}
    >
      <RowLabel {...label} isAlone={!text || isDescribed} />
      {text && (
        <View
          className={joinClasses(
            "flex-row items-center justify-end gap-2",
            isDescribed ? "max-w-[45%] shrink-0" : "min-w-0 flex-1"
          )}
        >
          {mark}
          <FittingText
            numberOfLines={valueLines}
            minimumFontScale={0.7}
            textBreakStrategy="balanced"
            className={joinClasses(
              "min-w-0 shrink text-right text-base web:text-balance",
              value ? "text-foreground-secondary" : "text-foreground-muted"
            )}
          >
            {text}
          </FittingText>
        </View>
      )}
      <SymbolView
        name={isOpen === undefined ? "chevron.right" : isOpen ? "chevron.up" : "chevron.down"}
        size={16}
        weight="semibold"
        tintColorClassName="accent-chevron"
      />
    </Pressable>
  )
}
