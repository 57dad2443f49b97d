import type { ReactNode } from "react"
import { type StyleProp, View, type ViewStyle } from "react-native"
import { SymbolView } from "../icons/SymbolView"
import { AppText, type AppTextProps } from "../text/AppText"
import { AUTH, useAuthPalette } from "./authStyle"

/** The pages are laid out to the point, so their own texts keep their size whatever the user's is. */
export function AuthText(props: AppTextProps) {
  return <AppText allowFontScaling={false} {...props} />
}

export function AuthHeading({
  title,
  subtitle,
  size = "default"
}: {
  readonly title: string
  readonly subtitle?: string | undefined
  readonly size?: "default" | "page"
}) {
  const palette = useAuthPalette()
  const isPage = size === "page"
  const fontSize = isPage ? AUTH.pageTitleSize : AUTH.titleSize
  return (
    <View>
      <AuthText
        accessibilityRole="header"
        className="font-orvel-bold"
        style={{
          color: palette.foreground,
          fontSize,
          fontWeight: "600",
          lineHeight: isPage ? AUTH.pageTitleLine : AUTH.titleLine,
          letterSpacing: -0.02 * fontSize
        }}
      >
        {title}
      </AuthText>
      {subtitle ? (
        <AuthText
          style={{
            color: palette.muted,
            ...(isPage
              ? { fontSize: 13, lineHeight: 18, marginTop: 2 }
              : { fontSize: 14, lineHeight: 22, marginTop: 8 })
          }}
        >
          {subtitle}
        </AuthText>
      ) : null}
    </View>
  )
}

/** The frame of one row of input. */
export function AuthField({
  children,
  marginTop = 14,
  style
}: {
  readonly children: ReactNode
  readonly marginTop?: number
  readonly style?: StyleProp<ViewStyle>
}) {
  const palette = useAuthPalette()
  return (
    <View
      style={[
        {
          marginTop,
          height: AUTH.fieldHeight,
          flexDirection: "row",
          alignItems: "center",
          borderRadius: AUTH.radius,
          borderCurve: "continuous",
          borderWidth: 1,
          borderColor: palette.border,
          paddingStart: 16,
          paddingEnd: 9
        },
        style
      ]}
    >
      {children}
    </View>
  )
}

export function AuthHint({ children }: { readonly children: ReactNode }) {
  const palette = useAuthPalette()
  return (
    <View
      style={{
        marginTop: 18,
        flexDirection: "row",
        alignItems: "center",
        justifyContent: "center",
        gap: 7
      }}
    >
      <SymbolView name="laptopcomputer" size={16} tintColor={palette.muted} />
      <AuthText style={{ color: palette.muted, fontSize: 13 }}>{children}</AuthText>
    </View>
  )
}
