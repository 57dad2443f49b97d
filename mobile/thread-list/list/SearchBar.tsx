import type { ComponentRef, Ref } from "react"
import { Pressable, TextInput, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"

const CONVERSATIONS = { label: "搜索会话", placeholder: "搜索", clear: "清除搜索" }

export function SearchBar({
  fieldRef,
  onChange,
  texts = CONVERSATIONS,
  value
}: {
  readonly value: string
  readonly onChange: (value: string) => void
  /** For a list of something else. */
  readonly texts?: typeof CONVERSATIONS
  readonly fieldRef?: Ref<ComponentRef<typeof TextInput>>
}) {
  return (
    <View className="min-h-12 min-w-0 flex-1 flex-row items-center gap-2 rounded-full border border-border-subtle bg-card pl-4">
      <SymbolView name="magnifyingglass" size={17} tintColorClassName="accent-icon-muted" />
      <TextInput
        ref={fieldRef}
        accessibilityLabel={texts.label}
        placeholder={texts.placeholder}
        placeholderTextColorClassName="accent-placeholder"
        autoCapitalize="none"
        autoCorrect={false}
        value={value}
        onChangeText={onChange}
        className="min-h-11 min-w-0 flex-1 font-sans text-base text-foreground"
      />
      {value !== "" && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={texts.clear}
          onPress={() => onChange("")}
          className="h-11 w-11 items-center justify-center rounded-full active:bg-subtle"
        >
          <SymbolView name="xmark.circle.fill" size={17} tintColorClassName="accent-icon-muted" />
        </Pressable>
      )}
    </View>
  )
}
