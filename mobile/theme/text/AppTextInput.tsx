import type { ComponentProps } from "react"
import { TextInput } from "react-native"
import { joinClasses } from "../joinClasses"

export type AppTextInputProps = ComponentProps<typeof TextInput>

/** A bordered field for one value. Callers may replace every class and colour of it. */
export function AppTextInput({ className, ...props }: AppTextInputProps) {
  return (
    <TextInput
      className={joinClasses(
        "min-h-[54px] rounded-2xl border border-input-border bg-input px-3.5 py-3 font-sans text-base text-foreground",
        className
      )}
      placeholderTextColorClassName="accent-placeholder"
      selectionColorClassName="accent-foreground-secondary"
      cursorColorClassName="accent-foreground-secondary"
      {...props}
    />
  )
}
