import type { ReactNode } from "react"
import { View } from "react-native"
import { joinClasses } from "../../joinClasses"
import { AppText } from "../../text/AppText"
import { ROW, RowLabel, type RowLabelProps } from "./rowParts"

/** Classes for a text field in a `ValueRow`, without a frame of its own. */
export const ROW_FIELD = "min-h-11 min-w-40 flex-1 border-0 bg-transparent p-0 text-right"

interface ValueRowProps extends RowLabelProps {
  /** A text, or the control that changes it. */
  readonly children: ReactNode
}

/** A row with a label and its value. A value that has no room beside the label gets a line of its own. */
export function ValueRow({ children, ...label }: ValueRowProps) {
  return (
    <View className={joinClasses(ROW, "flex-wrap content-center justify-between gap-y-2")}>
      <RowLabel {...label} />
      {typeof children === "string" ? (
        <AppText
          selectable
          className="min-w-0 flex-1 text-right text-base text-foreground-secondary tabular-nums"
        >
          {children}
        </AppText>
      ) : (
        children
      )}
    </View>
  )
}
