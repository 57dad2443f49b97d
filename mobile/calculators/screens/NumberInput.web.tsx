import { type ComponentRef, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from "react"
import { TextInput } from "react-native"
import type { NumberInputProps } from "./NumberInput"

/**
 * The browser puts the cursor behind a text that is replaced, and an input method loses what it is putting together.
 * So dropped characters leave the field before React compares, and never while a character is being composed.
 */
export function NumberInput({ value, keep, onChangeText, ref, ...props }: NumberInputProps) {
  const input = useRef<ComponentRef<typeof TextInput>>(null)
  useImperativeHandle(ref, () => input.current!)
  const [composed, setComposed] = useState<string | null>(null)

  const accept = (text: string) => {
    if (text !== value) onChangeText(text)
  }

  const settle = (element: HTMLInputElement) => {
    const typed = element.value
    const text = keep(typed)
    if (text !== typed) {
      const cursor = keep(typed.slice(0, element.selectionStart ?? typed.length)).length
      element.value = text
      element.setSelectionRange(cursor, cursor)
    }
    setComposed(null)
    accept(text)
  }

  const onCompositionEnd = useEffectEvent(settle)
  useEffect(() => {
    // An input of the browser build is the element itself.
    const element = input.current as unknown as HTMLInputElement
    const end = () => onCompositionEnd(element)
    element.addEventListener("compositionend", end)
    return () => element.removeEventListener("compositionend", end)
  }, [])

  return (
    <TextInput
      {...props}
      ref={input}
      value={composed ?? value}
      onChange={({ nativeEvent }) => {
        const { isComposing, target } = nativeEvent as unknown as InputEvent
        const element = target as HTMLInputElement
        if (!isComposing) return settle(element)
        setComposed(element.value)
        // The letters of an input method are no part of the amount yet, which would be refused with them.
        accept(keep(element.value.replace(/[a-z]/gi, "")))
      }}
    />
  )
}
