import type { ComponentRef, Ref } from "react"
import { TextInput, View } from "react-native"
import { SymbolView } from "../icons/SymbolView"
import { useBackInstead } from "../navigation/useBackInstead"
import { FIELD_FRAME } from "../text/AppTextInput"
import { oneLine } from "../text/oneLine"
import { IconButton } from "./IconButton"

/** Narrows a list while one types. The way back ends the search before it leaves the list. */
export function SearchField({
  clearLabel = "清空搜索",
  fieldRef,
  label,
  onCancel,
  onChange,
  placeholder = label,
  value
}: {
  /** Says what is searched. */
  readonly label: string
  readonly placeholder?: string
  readonly clearLabel?: string
  readonly value: string
  readonly onChange: (value: string) => void
  /** Closes the search, for example when the user goes back. Without it, the field is always there. */
  readonly onCancel?: (() => void) | undefined
  readonly fieldRef?: Ref<ComponentRef<typeof TextInput>>
}) {
  useBackInstead(value !== "" || onCancel !== undefined, onCancel ?? (() => onChange("")))
  return (
    <View
      className={`min-h-12 min-w-0 flex-1 flex-row items-center gap-2 rounded-full border border-border-subtle bg-card pl-4 ${FIELD_FRAME}`}
    >
      <SymbolView name="magnifyingglass" size={17} tintColorClassName="accent-icon-muted" />
      <TextInput
        ref={fieldRef}
        accessibilityLabel={label}
        placeholder={placeholder}
        placeholderTextColorClassName="accent-placeholder"
        returnKeyType="search"
        // On a phone that lies on its side, Android would cover what is found with a field of its own.
        disableFullscreenUI
        autoCapitalize="none"
        autoCorrect={false}
        value={value}
        onChangeText={(text) => onChange(oneLine(text))}
        className="min-h-11 min-w-0 flex-1 font-sans text-base text-foreground web:outline-none"
      />
      {value !== "" && (
        <IconButton
          icon="xmark.circle.fill"
          size={17}
          tint="accent-icon-muted"
          label={clearLabel}
          onPress={() => onChange("")}
        />
      )}
    </View>
  )
}
