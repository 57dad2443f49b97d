import { Pressable } from "react-native"
import { AppText } from "../text/AppText"

/** The button below a form that keeps what was typed into it: empties the form. */
export function StartOver({ onPress }: { readonly onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      className="min-h-11 items-center justify-center rounded-full active:bg-subtle"
    >
      <AppText className="text-base text-foreground-secondary">清空重填</AppText>
    </Pressable>
  )
}
