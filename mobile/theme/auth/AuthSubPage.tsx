import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { GlassSurface } from "../glass/GlassSurface"
import { SymbolView } from "../icons/SymbolView"
import { wayBack } from "../presses/pressGuard"
import { TOP_BAR, topBarTopInset } from "../topBar"
import { AuthScroll } from "./AuthPage"
import { useAuthPalette } from "./authStyle"

const { height: size, sidePadding } = TOP_BAR

/** A page one step further in, with the way back floating over it. */
export function AuthSubPage({
  children,
  onBack,
  backLabel = "返回"
}: {
  readonly children: ReactNode
  readonly onBack: () => void
  readonly backLabel?: string
}) {
  const palette = useAuthPalette()
  const insets = useSafeAreaInsets()
  return (
    <View style={{ flex: 1 }}>
      <AuthScroll top={size + 10} bottom={24} side={20}>
        {children}
      </AuthScroll>
      <View
        pointerEvents="box-none"
        style={{ position: "absolute", top: topBarTopInset(insets.top), left: sidePadding + insets.left }}
      >
        <GlassSurface
          fallbackClassName="bg-subtle"
          style={{ width: size, height: size, borderRadius: size / 2 }}
        >
          <Pressable
            ref={wayBack}
            accessibilityRole="button"
            accessibilityLabel={backLabel}
            testID="auth-back"
            onPress={onBack}
            style={({ pressed }) => ({
              width: size,
              height: size,
              alignItems: "center",
              justifyContent: "center",
              opacity: pressed ? 0.6 : 1
            })}
          >
            <SymbolView name="chevron.left" size={20} tintColor={palette.foreground} />
          </Pressable>
        </GlassSurface>
      </View>
    </View>
  )
}
