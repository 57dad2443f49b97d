import type { ComponentRef, ReactNode, Ref } from "react"
import {
  ActivityIndicator,
  Pressable,
  type PressableProps,
  type StyleProp,
  type TextInput,
  View,
  type ViewStyle
} from "react-native"
import type { SymbolName } from "../icons/symbolIcons"
import { SymbolView } from "../icons/SymbolView"
import { usePageTitle } from "../navigation/usePageTitle"
import { useAfterTyping } from "../presses/useAfterTyping"
import { AppText, type AppTextProps } from "../text/AppText"
import { AppTextInput, type AppTextInputProps } from "../text/AppTextInput"
import { touchTargetHitSlop } from "../touchTarget"
import {
  AUTH,
  type AuthButtonVariant,
  authButtonStyle,
  authButtonTextStyle,
  useAuthPalette
} from "./authStyle"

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
  usePageTitle(title)
  const isPage = size === "page"
  const fontSize = isPage ? AUTH.pageTitleSize : AUTH.titleSize
  return (
    <View>
      <AuthText
        accessibilityRole="header"
        aria-level={1}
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
          textBreakStrategy="balanced"
          className="web:text-balance"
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

/** The frame of one row of input. In a browser, the frame shows the keyboard's focus, and not the input inside it. */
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
      className="web:-outline-offset-1 web:has-[input:focus-visible]:outline-2"
      style={[
        {
          outlineColor: palette.foreground,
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

/** The text field inside an `AuthField`. */
export function AuthInput({
  ref,
  ...props
}: AppTextInputProps & { readonly ref?: Ref<ComponentRef<typeof TextInput>> }) {
  const { foreground } = useAuthPalette()
  return (
    <AppTextInput
      ref={ref}
      allowFontScaling={false}
      className="h-full min-h-0 min-w-0 flex-1 rounded-none border-0 bg-transparent p-0 web:outline-none"
      style={{ color: foreground, fontSize: 16 }}
      {...props}
    />
  )
}

/** A button of these pages. While `isBusy`, it shows `busyLabel` and cannot be pressed. */
export function AuthButton({
  label,
  busyLabel = "请稍候",
  variant = "primary",
  icon,
  accessibilityLabel,
  height,
  isBusy = false,
  disabled = isBusy,
  onPress
}: {
  readonly label: string
  readonly busyLabel?: string
  readonly variant?: AuthButtonVariant
  readonly icon?: SymbolName
  /** What a screen reader says, where the label alone does not tell which of several buttons this is. */
  readonly accessibilityLabel?: string
  readonly height?: number
  readonly isBusy?: boolean
  readonly disabled?: boolean
  readonly onPress: () => void
}) {
  const palette = useAuthPalette()
  const text = authButtonTextStyle(palette, variant)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      aria-busy={isBusy}
      disabled={disabled}
      onPress={useAfterTyping(onPress, disabled)}
      style={({ pressed }) => authButtonStyle(palette, variant, { height, pressed, disabled })}
    >
      {icon && !isBusy && <SymbolView name={icon} size={18} tintColor={text.color} />}
      {isBusy && <ActivityIndicator size="small" color={text.color} />}
      <AuthText style={text}>{isBusy ? busyLabel : label}</AuthText>
    </Pressable>
  )
}

/** A text that can be pressed. It stands in the middle unless `style` moves it. */
export function AuthTextLink({
  children,
  style,
  ...props
}: PressableProps & { readonly children: ReactNode }) {
  return (
    <Pressable
      accessibilityRole="button"
      hitSlop={touchTargetHitSlop(44, 22, { minimumSlop: 8 })}
      style={(state) => [
        // If it were lower, the guard against second taps would take it for an icon inside a button.
        { alignSelf: "center", justifyContent: "center", minHeight: 28, opacity: state.pressed ? 0.6 : 1 },
        typeof style === "function" ? style(state) : style
      ]}
      {...props}
    >
      {children}
    </Pressable>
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
