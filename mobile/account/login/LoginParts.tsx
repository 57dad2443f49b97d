import { type ReactNode, useState } from "react"
import { Pressable, View } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { DEFAULT_BASE_FONT_SIZE } from "../../theme/appearance/fontScale"
import { AuthText, AuthTextLink } from "../../theme/auth/AuthParts"
import { useAuthPalette } from "../../theme/auth/authStyle"
import { useAfterTyping } from "../../theme/presses/useAfterTyping"
import { AppText, type AppTextProps } from "../../theme/text/AppText"
import { touchTargetHitSlop } from "../../theme/touchTarget"
import { loadAccountSession, PLEASE_SIGN_IN, SESSION_UNREADABLE } from "../signingIn"
import type { LoginMode } from "./loginForm"

// What the page for signing in is made of, besides the fields that it shares with the page for pairing.

const TABS = [
  { mode: "code", title: "验证码登录" },
  { mode: "password", title: "密码登录" }
] as const

/** What the page says around its fields grows with the text size that the user chose. */
export function ScaledText({
  size,
  line,
  style,
  ...props
}: AppTextProps & { readonly size: number; readonly line?: number }) {
  const scale = useAppearancePreferences().appearance.baseFontSize / DEFAULT_BASE_FONT_SIZE
  return (
    <AppText
      style={[
        { fontSize: Math.round(size * scale), lineHeight: Math.round((line ?? size * 1.4) * scale) },
        style
      ]}
      {...props}
    />
  )
}

/** Why the user has been signed out. A session that could not be read can be read again. */
export function Reason({ reason }: { readonly reason: string | undefined }) {
  const { muted } = useAuthPalette()
  const [isReading, setIsReading] = useState(false)
  if (!reason || reason === PLEASE_SIGN_IN) return null
  const text = (
    <ScaledText size={13} line={20} style={{ color: muted }}>
      {reason}
    </ScaledText>
  )
  if (reason !== SESSION_UNREADABLE) return <View style={{ marginTop: 4 }}>{text}</View>

  const readAgain = async () => {
    setIsReading(true)
    await loadAccountSession()
    setIsReading(false)
  }
  return (
    <AuthTextLink
      disabled={isReading}
      onPress={() => void readAgain()}
      style={{ alignSelf: "flex-start", marginTop: 4, ...(isReading && { opacity: 0.55 }) }}
    >
      {text}
    </AuthTextLink>
  )
}

export function ModeTabs({
  mode,
  choose
}: {
  readonly mode: LoginMode
  readonly choose: (mode: LoginMode) => void
}) {
  const palette = useAuthPalette()
  return (
    <View
      accessibilityRole="tablist"
      style={{
        marginTop: 30,
        flexDirection: "row",
        gap: 22,
        borderBottomWidth: 1,
        borderBottomColor: palette.separator
      }}
    >
      {TABS.map((tab) => {
        const isSelected = tab.mode === mode
        return (
          <Pressable
            key={tab.mode}
            accessibilityRole="tab"
            aria-selected={isSelected}
            hitSlop={touchTargetHitSlop(75, 38)}
            onPress={() => choose(tab.mode)}
            style={{
              height: 38,
              // Covers the line under all tabs.
              marginBottom: -1,
              borderBottomWidth: 2,
              borderBottomColor: isSelected ? palette.foreground : "transparent"
            }}
          >
            <AuthText
              style={{
                color: isSelected ? palette.foreground : palette.muted,
                fontSize: 15,
                lineHeight: 22,
                fontWeight: isSelected ? "600" : "500"
              }}
            >
              {tab.title}
            </AuthText>
          </Pressable>
        )
      })}
    </View>
  )
}

/** A link to another page, or to another form on the same page. */
export function MutedLink({
  children,
  marginTop,
  onPress
}: {
  readonly marginTop: number
  readonly onPress: () => void
  readonly children: ReactNode
}) {
  const { muted } = useAuthPalette()
  return (
    <AuthTextLink onPress={onPress} style={{ marginTop }}>
      <ScaledText size={14} style={{ color: muted }}>
        {children}
      </ScaledText>
    </AuthTextLink>
  )
}

/** The country code before the phone number. It is shown, and never typed. */
export function CountryCode() {
  const palette = useAuthPalette()
  return (
    <>
      <AuthText style={{ color: palette.muted, fontSize: 16, fontVariant: ["tabular-nums"] }}>+86</AuthText>
      <View
        style={{
          width: 1,
          alignSelf: "stretch",
          marginHorizontal: 12,
          marginVertical: 14,
          backgroundColor: palette.separator
        }}
      />
    </>
  )
}

/** The seconds until another code may be asked for stand on the button itself. */
export function SendCodeButton({
  countdown,
  disabled,
  onPress
}: {
  readonly countdown: number
  readonly disabled: boolean
  readonly onPress: () => void
}) {
  const palette = useAuthPalette()
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      hitSlop={touchTargetHitSlop(96, 34)}
      onPress={useAfterTyping(onPress, disabled)}
      style={({ pressed }) => ({
        height: 34,
        justifyContent: "center",
        paddingHorizontal: 13,
        borderRadius: 17,
        backgroundColor: palette.surface,
        opacity: disabled ? 0.55 : pressed ? 0.7 : 1
      })}
    >
      <AuthText
        style={{
          color: palette.foreground,
          fontSize: 13,
          fontWeight: "600",
          fontVariant: ["tabular-nums"]
        }}
      >
        {countdown > 0 ? `${countdown} 秒后重发` : "获取验证码"}
      </AuthText>
    </Pressable>
  )
}

export function ShowPasswordButton({
  isVisible,
  onPress
}: {
  readonly isVisible: boolean
  readonly onPress: () => void
}) {
  const { muted } = useAuthPalette()
  return (
    <Pressable
      accessibilityRole="button"
      hitSlop={touchTargetHitSlop(40, 30)}
      onPress={onPress}
      style={{ paddingHorizontal: 7, paddingVertical: 6 }}
    >
      <AuthText style={{ color: muted, fontSize: 13 }}>{isVisible ? "隐藏" : "显示"}</AuthText>
    </Pressable>
  )
}
