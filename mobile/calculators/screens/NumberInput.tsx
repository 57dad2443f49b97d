import { type ComponentProps, useLayoutEffect, useRef } from "react"
import { TextInput } from "react-native"

export interface NumberInputProps extends Omit<ComponentProps<typeof TextInput>, "value" | "onChange"> {
  readonly value: string
  /** Returns the part of a typed text that may stay in the field. */
  readonly keep: (text: string) => string
  /** Called with the text that `keep` returned, if it differs from the present one. */
  readonly onChangeText: (text: string) => void
}

/** A field that drops what is no part of a number while the user types. */
export function NumberInput({ value, keep, onChangeText, ...props }: NumberInputProps) {
  /** The present text. A busy phone may report several letters before it draws the first. */
  const kept = useRef(value)
  useLayoutEffect(() => {
    kept.current = value
  })
  const change = (typed: string) => {
    const text = keep(typed)
    if (text === kept.current) return
    kept.current = text
    onChangeText(text)
  }
  return <TextInput {...props} value={value} onChangeText={change} />
}
