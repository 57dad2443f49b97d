import { View } from "react-native"
import { AppText } from "../text/AppText"

/** Stands in place of the rows of an empty list. */
export function ListNote({ text }: { readonly text: string }) {
  // In a browser, a text takes the width of its lines where nothing stretches it.
  return (
    <View className="px-8 py-10">
      <AppText
        textBreakStrategy="balanced"
        className="text-center text-base text-foreground-muted web:text-balance"
      >
        {text}
      </AppText>
    </View>
  )
}
