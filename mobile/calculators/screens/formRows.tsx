import { type ComponentProps, type ComponentRef, useRef } from "react"
import { Pressable, TextInput, View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { FIELD_FRAME } from "../../theme/text/AppTextInput"
import { ROW, RowLabel } from "../../theme/views/rows/rowParts"
import { sanitizeNumberInput } from "../numberText"
import type { FieldHint } from "../scene"
import { NumberInput } from "./NumberInput"
import { wholeFigures } from "./wholeFigures"

interface RowProps {
  readonly label: string
  readonly sub?: string | undefined
  /** Makes the row lower and leaves out its line, for the fields of one entry in a list. */
  readonly compact?: boolean
}

/** The classes of a compact row. Lists also give them to rows of the theme's kit. */
export const COMPACT_ROW = "min-h-12 border-t-0 py-0"

export function HintLines({ hints }: { readonly hints: ReadonlyArray<FieldHint> }) {
  return (
    <View className="gap-1 px-4 pb-3">
      {hints.map(({ text, tone }) => (
        <AppText
          key={text}
          className={joinClasses(
            "text-sm text-foreground-muted",
            tone === "warning" && "text-warning-foreground"
          )}
        >
          {wholeFigures(text)}
        </AppText>
      ))}
    </View>
  )
}

const INPUT_KINDS = {
  money: { keyboardType: "decimal-pad", placeholder: "0" },
  decimal: { keyboardType: "decimal-pad", placeholder: "0" },
  integer: { keyboardType: "number-pad", placeholder: "0" },
  text: { keyboardType: "default", placeholder: "未填" }
} as const

/** A touch anywhere on the row leads into its field. */
export function InputRow({
  label,
  sub,
  compact = false,
  kind,
  unit,
  value,
  placeholder = INPUT_KINDS[kind].placeholder,
  onChangeText
}: RowProps & {
  readonly kind: keyof typeof INPUT_KINDS
  readonly unit?: string | undefined
  readonly value: string
  readonly placeholder?: string | undefined
  readonly onChangeText: (text: string) => void
}) {
  const input = useRef<ComponentRef<typeof TextInput>>(null)
  const field = {
    ref: input,
    accessibilityLabel: label,
    value,
    placeholder,
    onChangeText,
    keyboardType: INPUT_KINDS[kind].keyboardType,
    returnKeyType: "done",
    // The input is as wide as its text, so that the signs around it stay beside the number.
    className:
      "min-w-2 shrink p-0 text-right font-sans text-base text-foreground outline-none web:field-sizing-content",
    placeholderTextColorClassName: "accent-placeholder",
    selectionColorClassName: "accent-foreground-secondary",
    cursorColorClassName: "accent-foreground-secondary"
  } satisfies ComponentProps<typeof TextInput>
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      onPress={() => input.current?.focus()}
      // Half an amount reads as a smaller one: what does not fit beside the label gets a line of its own.
      className={joinClasses(
        ROW,
        "flex-wrap content-center gap-y-1 outline-none",
        compact && COMPACT_ROW,
        FIELD_FRAME,
        // Keeps the focus ring clear of the upper edge, where a group hides the line of its first row.
        "web:-outline-offset-3!"
      )}
    >
      <RowLabel label={label} description={sub} />
      <View className="max-w-full min-w-0 shrink grow flex-row items-center justify-end gap-1">
        {kind === "money" && <AppText className="text-base text-foreground-muted">¥</AppText>}
        {kind === "text" ? (
          <TextInput {...field} />
        ) : (
          <NumberInput {...field} keep={(text) => sanitizeNumberInput(text, kind === "money")} />
        )}
        {unit ? <AppText className="text-base text-foreground-muted">{unit}</AppText> : null}
      </View>
    </Pressable>
  )
}

export function MultilineRow({
  label,
  value,
  placeholder,
  onChangeText
}: {
  readonly label: string
  readonly value: string
  readonly placeholder?: string | undefined
  readonly onChangeText: (text: string) => void
}) {
  return (
    <TextInput
      multiline
      accessibilityLabel={label}
      value={value}
      placeholder={placeholder}
      onChangeText={onChangeText}
      autoCapitalize="none"
      autoCorrect={false}
      textAlignVertical="top"
      className="min-h-28 border-t border-border-subtle px-4 py-3 font-sans text-base text-foreground outline-none web:field-sizing-content"
      placeholderTextColorClassName="accent-placeholder"
      selectionColorClassName="accent-foreground-secondary"
      cursorColorClassName="accent-foreground-secondary"
    />
  )
}
