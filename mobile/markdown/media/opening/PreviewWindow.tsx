import { type ReactNode, useEffect } from "react"
import { Keyboard, Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../../../platform/screen/safeArea"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { ModalWindow } from "../../../theme/overlays/ModalWindow"
import { AppText } from "../../../theme/text/AppText"

const GROUNDS = {
  black: { ground: "bg-black", text: "text-white", icon: "accent-white", pressed: "active:bg-white/20" },
  card: { ground: "bg-card", text: "", icon: "accent-icon", pressed: "active:bg-subtle" }
}

interface PreviewWindowProps {
  readonly title: string
  readonly closeLabel: string
  /** The background for which the contents were made. */
  readonly ground: keyof typeof GROUNDS
  readonly onClose: () => void
  readonly children: ReactNode
}

/** Shows one thing in full screen, with its name above it. */
export function PreviewWindow({ children, closeLabel, ground, onClose, title }: PreviewWindowProps) {
  const { bottom, top } = useSafeAreaInsets()
  const look = GROUNDS[ground]
  useEffect(() => Keyboard.dismiss(), [])
  return (
    <ModalWindow onBack={onClose} className={look.ground}>
      <View
        accessibilityViewIsModal
        className="min-h-0 flex-1"
        style={{ paddingTop: top, paddingBottom: Math.max(bottom, 12) }}
      >
        <View className="flex-row items-center gap-2 py-1 pr-1 pl-4">
          <AppText
            accessibilityRole="header"
            aria-level={1}
            numberOfLines={2}
            className={joinClasses("min-w-0 flex-1 text-base", look.text)}
          >
            {title}
          </AppText>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={closeLabel}
            onPress={onClose}
            className={joinClasses("h-11 w-11 items-center justify-center rounded-full", look.pressed)}
          >
            <SymbolView name="xmark" size={20} tintColorClassName={look.icon} />
          </Pressable>
        </View>
        {children}
      </View>
    </ModalWindow>
  )
}
