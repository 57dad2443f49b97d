import { useState } from "react"
import { Pressable, View } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { useTouchTargetHitSlop } from "../../../theme/touchTarget"
import { TONE_TEXT_CLASS } from "../tones"

/** The official wording of a provision that an agent has quoted otherwise. */
export function OfficialTextDisclosure({ text }: { readonly text: string }) {
  const [isOpen, setIsOpen] = useState(false)
  const touchTarget = useTouchTargetHitSlop({ minimumSlop: 6 })
  return (
    <View className="items-start gap-2">
      <Pressable
        {...touchTarget}
        accessibilityRole="button"
        aria-expanded={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        className="active:opacity-70"
      >
        <AppText className={`font-orvel-medium text-sm ${TONE_TEXT_CLASS.blue}`}>
          {isOpen ? "收起官方原文" : "查看官方原文"}
        </AppText>
      </Pressable>
      {isOpen && (
        <AppText selectable className="border-l-2 border-border pl-3 text-base text-foreground-secondary">
          {text}
        </AppText>
      )}
    </View>
  )
}
