import type { ReactNode } from "react"
import { View } from "react-native"
import { SettingsSection } from "../SettingsSection"

/** The line above every row, also above the first, where `Rows` hides it. */
export const ROW_LINE = "border-t border-border-subtle"

/**
 * Shows the lines between its rows: the one above the first lies beyond the edge. So no row needs to know its place, and
 * any of them may be missing. Phones round to whole dots, and might leave some of a line that is hidden by just its width.
 */
export function Rows({ children }: { readonly children: ReactNode }) {
  // Wider than its rows: a switch at their end casts its shadow beyond them.
  return (
    <View className="-mx-2 overflow-hidden px-2">
      <View className="-mt-0.5 web:-mt-px">{children}</View>
    </View>
  )
}

interface RowGroupProps {
  readonly title?: string | undefined
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** Rows that belong together, on a card of their own. */
export function RowGroup({ children, ...section }: RowGroupProps) {
  return (
    <SettingsSection card {...section}>
      <Rows>{children}</Rows>
    </SettingsSection>
  )
}
