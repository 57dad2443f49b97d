import type { ComponentProps } from "react"
import { TextInput } from "react-native"
import { joinClasses } from "../joinClasses"
import { useAfterTyping } from "../presses/useAfterTyping"

export interface AppTextInputProps extends Omit<ComponentProps<typeof TextInput>, "onSubmitEditing"> {
  readonly onSubmitEditing?: (() => void) | undefined
}

/** Classes for the frame around a borderless field: in a browser, the frame shows the keyboard's focus, and not the field. */
export const FIELD_FRAME =
  "web:-outline-offset-2 web:outline-foreground web:has-[input:focus-visible]:outline-2 web:has-[input:focus-visible]:outline-solid"

/** A bordered field for one value. Callers may replace every class and colour of it. */
export function AppTextInput({ className, onSubmitEditing, ...props }: AppTextInputProps) {
  return (
    <TextInput
      className={joinClasses(
        "min-h-[54px] rounded-2xl border border-input-border bg-input px-3.5 py-3 font-sans text-base text-foreground",
        className
      )}
      placeholderTextColorClassName="accent-placeholder"
      selectionColorClassName="accent-foreground-secondary"
      cursorColorClassName="accent-foreground-secondary"
      onSubmitEditing={useAfterTyping(onSubmitEditing)}
      {...props}
    />
  )
}
