import { Pressable, TextInput, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"

export function SearchBar({
  onChange,
  value
}: {
  readonly value: string
  readonly onChange: (value: string) => void
}) {
  return (
    <View className="min-h-12 min-w-0 flex-1 flex-row items-center gap-2 rounded-full border border-border-subtle bg-card pl-4">
      <SymbolView name="magnifyingglass" size={17} tintColorClassName="accent-icon-muted" />
      <TextInput
        accessibilityLabel="搜索会话"
        placeholder="搜索"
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
          accessibilityLabel="清除搜索"
          onPress={() => onChange("")}
          className="h-11 w-11 items-center justify-center rounded-full active:bg-subtle"
        >
          <SymbolView name="xmark.circle.fill" size={17} tintColorClassName="accent-icon-muted" />
        </Pressable>
      )}
    </View>
  )
}
