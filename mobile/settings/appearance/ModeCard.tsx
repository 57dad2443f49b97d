import { Pressable, View, type ViewStyle } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import type { MobileThemeMode } from "../../theme/colours/themeChoice"
import type { MobileThemeVariables } from "../../theme/colours/variables"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

// Small previews of a conversation, which set their colours by style: classes would give those of the current theme.

function Bar({ color, ...style }: ViewStyle & { readonly color: string }) {
  return <View style={{ height: 4, borderRadius: 2, backgroundColor: color, ...style }} />
}

function PreviewPane({
  colors,
  compact = false
}: {
  readonly colors: MobileThemeVariables
  readonly compact?: boolean
}) {
  const margin = compact ? 4 : 7
  return (
    <View style={{ flex: 1, backgroundColor: colors["--color-screen"] }}>
      <View
        style={{
          height: 18,
          flexDirection: "row",
          alignItems: "center",
          gap: 3,
          paddingHorizontal: margin,
          backgroundColor: colors["--color-card"]
        }}
      >
        <Bar color={colors["--color-primary"]} width={4} />
        <Bar color={colors["--color-foreground-muted"]} flex={1} height={3} />
      </View>
      <View style={{ gap: 4, paddingHorizontal: margin, paddingTop: 8 }}>
        <Bar color={colors["--color-subtle-strong"]} width="72%" />
        <Bar color={colors["--color-subtle-strong"]} width="46%" />
      </View>
      <View
        style={{
          position: "absolute",
          right: margin,
          bottom: 16,
          left: margin,
          alignItems: "flex-end",
          gap: 4
        }}
      >
        <Bar color={colors["--color-user-bubble"]} width="78%" height={12} borderRadius={5} />
        <Bar color={colors["--color-foreground-muted"]} width="38%" height={3} />
      </View>
    </View>
  )
}

function ModePreview({ mode }: { readonly mode: MobileThemeMode }) {
  const { themeVariables, themeVariablesByAppearance: colors } = useAppearancePreferences()
  const frame = mode === "system" ? themeVariables : colors[mode]
  return (
    <View
      style={{
        width: 56,
        height: 96,
        padding: 3.5,
        borderRadius: 16,
        borderWidth: 1.5,
        borderColor: frame["--color-border"],
        backgroundColor: frame["--color-drawer"]
      }}
    >
      <View style={{ flex: 1, flexDirection: "row", borderRadius: 11, overflow: "hidden" }}>
        {mode === "system" ? (
          <>
            <PreviewPane compact colors={colors.light} />
            <PreviewPane compact colors={colors.dark} />
          </>
        ) : (
          <PreviewPane colors={colors[mode]} />
        )}
      </View>
      <Bar
        color={frame["--color-foreground-muted"]}
        position="absolute"
        bottom={6}
        width={16}
        alignSelf="center"
      />
    </View>
  )
}

/** Light, dark, or whatever the system has. */
export function ModeCard({
  disabled,
  label,
  mode,
  onPress,
  selected
}: {
  readonly mode: MobileThemeMode
  readonly label: string
  readonly selected: boolean
  readonly disabled: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="radio"
      accessibilityLabel={`${label}外观`}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "min-w-0 flex-1 items-center gap-2 rounded-[20px] border-2 p-3 active:opacity-70",
        selected ? "border-primary bg-subtle" : "border-border-subtle bg-card"
      )}
    >
      <ModePreview mode={mode} />
      <AppText
        className={joinClasses("text-center text-sm", selected ? "font-orvel-bold" : "text-foreground-muted")}
      >
        {label}
      </AppText>
    </Pressable>
  )
}
