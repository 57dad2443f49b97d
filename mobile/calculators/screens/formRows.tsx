import { type ComponentProps, type ComponentRef, useRef } from "react"
import { Pressable, TextInput, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { FIELD_FRAME } from "../../theme/text/AppTextInput"
import { FittingText } from "../../theme/text/FittingText"
import { ThemedSwitch } from "../../theme/views/ThemedSwitch"
import { sanitizeNumberInput } from "../numberText"
import type { FieldHint } from "../scene"
import { NumberInput } from "./NumberInput"
import { wholeFigures } from "./wholeFigures"

interface RowProps {
  readonly label: string
  readonly sub?: string | undefined
  /** Lower, for the rows of a list. */
  readonly compact?: boolean
}

const rowClasses = (compact: boolean) =>
  joinClasses("min-h-14 flex-row items-center gap-3 px-4 py-3", compact && "min-h-12 py-2")

function RowLabel({ label, sub }: RowProps) {
  return (
    <View className="max-w-[62%] shrink gap-0.5">
      <AppText numberOfLines={2} className="text-lg">
        {label}
      </AppText>
      {sub ? <AppText className="text-sm text-foreground-muted">{sub}</AppText> : null}
    </View>
  )
}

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

/**
 * Shows what is chosen; the choice itself is made in a window of its own. Without a label of its own, a screen reader
 * reads out the whole row.
 */
export function ChoiceRow({
  label,
  sub,
  compact = false,
  value,
  valueLines = 2,
  placeholder,
  onPress
}: RowProps & {
  readonly value: string
  readonly valueLines?: number
  readonly placeholder: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className={joinClasses(rowClasses(compact), "active:bg-subtle")}
    >
      <RowLabel label={label} sub={sub} />
      <FittingText
        numberOfLines={valueLines}
        minimumFontScale={0.7}
        className={joinClasses(
          "min-w-0 flex-1 text-right text-lg text-foreground-secondary",
          !value && "text-foreground-muted"
        )}
      >
        {value || placeholder}
      </FittingText>
      <SymbolView name="chevron.right" size={16} weight="semibold" tintColorClassName="accent-chevron" />
    </Pressable>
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
    // As wide as its text, so that the signs around it stay beside the number.
    className:
      "min-w-2 shrink p-0 text-right font-sans text-lg text-foreground outline-none web:field-sizing-content",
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
        rowClasses(compact),
        "flex-wrap content-center gap-y-1 outline-none",
        FIELD_FRAME
      )}
    >
      <RowLabel label={label} sub={sub} />
      <View className="max-w-full min-w-0 shrink grow flex-row items-center justify-end gap-1">
        {kind === "money" && <AppText className="text-lg text-foreground-muted">¥</AppText>}
        {kind === "text" ? (
          <TextInput {...field} />
        ) : (
          <NumberInput {...field} keep={(text) => sanitizeNumberInput(text, kind === "money")} />
        )}
        {unit ? <AppText className="text-lg text-foreground-muted">{unit}</AppText> : null}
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
      className="min-h-28 px-4 py-3 font-sans text-lg text-foreground outline-none web:field-sizing-content"
      placeholderTextColorClassName="accent-placeholder"
      selectionColorClassName="accent-foreground-secondary"
      cursorColorClassName="accent-foreground-secondary"
    />
  )
}

export function SwitchRow({
  label,
  sub,
  value,
  onValueChange
}: RowProps & { readonly value: boolean; readonly onValueChange: (value: boolean) => void }) {
  return (
    <Pressable
      accessible={false}
      tabIndex={-1}
      onPress={() => onValueChange(!value)}
      className={joinClasses(rowClasses(false), "justify-between outline-none active:bg-subtle")}
    >
      <RowLabel label={label} sub={sub} />
      {/* A touch on the switch is one on the row, or it would count twice. */}
      <View pointerEvents="none">
        <ThemedSwitch accessibilityLabel={label} value={value} onValueChange={onValueChange} />
      </View>
    </Pressable>
  )
}
