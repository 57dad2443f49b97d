import type { ComponentProps } from "react"
import { View, type ViewStyle } from "react-native"
import { useOptionalThemeAppearance, useUniwindTheme } from "../appearance/appearance"
import { joinClasses } from "../joinClasses"
import { GlassBackdrop, type GlassBackdropProps } from "./GlassBackdrop"

interface GlassSurfaceProps extends ComponentProps<typeof View>, GlassBackdropProps {
  /** "none" leaves out the border and the shadow. */
  readonly chrome?: "default" | "none" | undefined
  readonly fallbackClassName?: string | undefined
  /** This and the next two are for systems that draw glass themselves, and are ignored here. */
  readonly glassEffectStyle?: unknown
  readonly tintColor?: unknown
  readonly tintColorClassName?: string | undefined
}

const SHAPE = { borderRadius: 32, overflow: "hidden" } as const satisfies ViewStyle

const BARE = {
  ...SHAPE,
  borderWidth: 0,
  borderColor: "transparent",
  shadowColor: "transparent",
  shadowOpacity: 0,
  shadowRadius: 0,
  shadowOffset: { width: 0, height: 0 },
  elevation: 0
} as const satisfies ViewStyle

const raised = (appearance: "light" | "dark", borderColor: string): ViewStyle => ({
  ...SHAPE,
  borderWidth: 1,
  borderColor,
  shadowColor: "#000000",
  shadowOpacity: appearance === "dark" ? 0.24 : 0.08,
  shadowRadius: 22,
  shadowOffset: { width: 0, height: 10 },
  elevation: 12
})

/** A surface of glass, for what floats over content: bars, round buttons, capsules. */
export function GlassSurface({
  chrome = "default",
  blurTarget,
  fallbackColor,
  fallbackClassName,
  className,
  style,
  children,
  glassEffectStyle: _glassEffectStyle,
  tintColor: _tintColor,
  tintColorClassName: _tintColorClassName,
  ...view
}: GlassSurfaceProps) {
  const appearance = useOptionalThemeAppearance() ?? "light"
  const colours = useUniwindTheme()
  return (
    <View
      {...view}
      className={joinClasses(fallbackClassName, className)}
      style={[chrome === "none" ? BARE : raised(appearance, colours["--color-border"]), style]}
    >
      <GlassBackdrop blurTarget={blurTarget} fallbackColor={fallbackColor} />
      {children}
    </View>
  )
}
