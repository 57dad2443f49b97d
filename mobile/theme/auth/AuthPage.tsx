import type { ReactNode } from "react"
import { View } from "react-native"
import { KeyboardAwareScrollView } from "../../platform/screen/keyboardAwareScroll"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { OrvelWordmark } from "../brand/OrvelWordmark"
import { VeskoraWordmark } from "../brand/VeskoraWordmark"
import { topBarTopInset } from "../topBar"
import { AUTH, useAuthPalette } from "./authStyle"

const ROOM_ABOVE_KEYBOARD = 72

/** The page and its one centred column. */
export function AuthScroll({
  children,
  top,
  bottom,
  side
}: {
  readonly children: ReactNode
  readonly top: number
  readonly bottom: number
  readonly side: number
}) {
  const palette = useAuthPalette()
  const insets = useSafeAreaInsets()
  return (
    <KeyboardAwareScrollView
      bottomOffset={ROOM_ABOVE_KEYBOARD}
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      style={{ flex: 1, backgroundColor: palette.background }}
      contentContainerStyle={{
        flexGrow: 1,
        paddingTop: topBarTopInset(insets.top) + top,
        paddingBottom: insets.bottom + bottom,
        paddingLeft: insets.left + side,
        paddingRight: insets.right + side
      }}
    >
      <View style={{ flexGrow: 1, width: "100%", maxWidth: AUTH.maxWidth, alignSelf: "center" }}>
        {children}
      </View>
    </KeyboardAwareScrollView>
  )
}

function AuthBrand() {
  const palette = useAuthPalette()
  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel="梧岚"
      style={{ flexDirection: "row", alignItems: "center", gap: 9 }}
    >
      <OrvelWordmark height={26} color={palette.foreground} />
      <VeskoraWordmark height={19} accentDot />
    </View>
  )
}

export function AuthPage({
  children,
  footer,
  brandAccessory
}: {
  readonly children: ReactNode
  readonly footer?: ReactNode
  /** Shown across from the brand. */
  readonly brandAccessory?: ReactNode
}) {
  const palette = useAuthPalette()
  return (
    <AuthScroll top={16} bottom={12} side={AUTH.sidePadding}>
      <View style={{ flexDirection: "row", alignItems: "center", justifyContent: "space-between" }}>
        <AuthBrand />
        {brandAccessory}
      </View>
      <View style={{ flexGrow: 1, justifyContent: "center", paddingTop: 24, paddingBottom: 36 }}>
        {children}
      </View>
      {footer ? (
        <View style={{ borderTopWidth: 1, borderTopColor: palette.separator, paddingTop: 14 }}>{footer}</View>
      ) : null}
    </AuthScroll>
  )
}
