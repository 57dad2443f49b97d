import type { ReactNode } from "react"
import { Pressable } from "react-native"
import { CheckMark } from "../parts/CheckMark"

interface TickRowProps {
  readonly label: string
  readonly checked: boolean
  readonly disabled: boolean
  readonly onPress: () => void
  readonly children: ReactNode
}

/** A row with a tick, for something that the lawyer can accept or leave out. */
export function TickRow({ checked, children, disabled, label, onPress }: TickRowProps) {
  return (
    <Pressable
      accessibilityRole="checkbox"
      accessibilityLabel={label}
      aria-checked={checked}
      disabled={disabled}
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-3 py-1.5 active:opacity-70"
    >
      <CheckMark checked={checked} />
      {children}
    </Pressable>
  )
}
