import { type ComponentRef, startTransition, useEffect, useRef, useState } from "react"
import { Pressable, type TextInput, View } from "react-native"
import { useBackInstead } from "../navigation/useBackInstead"
import { AppText } from "../text/AppText"
import { SearchField } from "./SearchField"

/** What the field stands on has to be there before it can take the keyboard. */
const FOCUS_AFTER_MS = 250

/** A search over a list, to which a button elsewhere may lead. */
export function SearchRow({
  focusVersion = 0,
  label,
  onCancel,
  onChange,
  value
}: {
  readonly label: string
  readonly value: string
  readonly onChange: (value: string) => void
  /** Grows with each wish to write here. 0 is no wish. */
  readonly focusVersion?: number
  /** Without it the field is always there. */
  readonly onCancel?: (() => void) | undefined
}) {
  const fieldRef = useRef<ComponentRef<typeof TextInput>>(null)
  const [text, setText] = useState(value)
  // What is typed shows at once, and the rows follow: a slow phone may take longer to draw them than a hand to type.
  const change = (next: string) => {
    setText(next)
    startTransition(() => onChange(next))
  }
  useEffect(() => {
    if (focusVersion === 0) return
    const timer = setTimeout(() => fieldRef.current?.focus(), FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  }, [focusVersion])
  // The way back ends a search that was begun, as it ends one in a document.
  useBackInstead(onCancel !== undefined, () => onCancel?.())
  return (
    <View className="flex-row items-center gap-1 px-4 py-1">
      <SearchField fieldRef={fieldRef} label={label} value={text} onChange={change} />
      {onCancel && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="取消搜索"
          onPress={onCancel}
          className="h-12 justify-center pl-3 active:opacity-60"
        >
          <AppText className="text-base">取消</AppText>
        </Pressable>
      )}
    </View>
  )
}
