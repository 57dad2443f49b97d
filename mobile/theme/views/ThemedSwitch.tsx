import { Pressable, Switch, type SwitchProps, View } from "react-native"
import { useAppearancePreferences, useUniwindTheme } from "../appearance/appearance"
import { SymbolView } from "../icons/SymbolView"
import { joinClasses } from "../joinClasses"

function MaterialYouSwitch({
  value,
  onValueChange,
  disabled,
  accessibilityLabel,
  accessibilityHint,
  style,
  testID
}: SwitchProps) {
  const on = value === true
  const off = disabled === true
  return (
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel={accessibilityLabel}
      accessibilityHint={accessibilityHint}
      aria-checked={on}
      disabled={off}
      hitSlop={8}
      onPress={() => void onValueChange?.(!on)}
      style={style}
      testID={testID}
      className={joinClasses(
        "h-8 w-[52px] flex-row items-center rounded-full border-2 px-0.5 active:opacity-70",
        on
          ? "justify-end border-switch-active-track bg-switch-active-track"
          : "justify-start border-switch-inactive-thumb bg-switch-inactive-track",
        off && "opacity-40"
      )}
    >
      <View
        className={joinClasses(
          "h-6 w-6 items-center justify-center rounded-full",
          on ? "bg-switch-active-thumb" : "bg-switch-inactive-thumb"
        )}
      >
        <SymbolView
          name={on ? "checkmark" : "xmark"}
          size={13}
          tintColorClassName={on ? "accent-switch-active-track" : "accent-switch-inactive-track"}
        />
      </View>
    </Pressable>
  )
}

/** A switch in colours of our own looks the same when it is disabled. */
const DIMMED = { opacity: 0.4 } as const

function PlatformSwitch(props: SwitchProps) {
  const colours = useUniwindTheme()
  const thumb = colours[props.value ? "--color-switch-active-thumb" : "--color-switch-inactive-thumb"]
  // The browser's switch asks for the colour of its thumb under another name while it is on.
  const browserThumb = { activeThumbColor: thumb }
  return (
    <Switch
      {...browserThumb}
      trackColor={{
        false: colours["--color-switch-inactive-track"],
        true: colours["--color-switch-active-track"]
      }}
      thumbColor={thumb}
      {...props}
      style={[props.disabled && DIMMED, props.style]}
    />
  )
}

/** Shows `value` and only reports presses. */
export function ThemedSwitch(props: SwitchProps) {
  const { materialYouStyleLayoutActive } = useAppearancePreferences()
  return materialYouStyleLayoutActive ? <MaterialYouSwitch {...props} /> : <PlatformSwitch {...props} />
}
