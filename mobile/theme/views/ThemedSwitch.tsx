import { Pressable, Switch, type SwitchProps, View } from "react-native"
import { outOfReach } from "../../platform/screen/outOfReach"
import { useAppearancePreferences, useUniwindTheme } from "../appearance/appearance"
import { SymbolView } from "../icons/SymbolView"
import { joinClasses } from "../joinClasses"

interface PictureProps {
  readonly isOn: boolean
}

function MaterialYouPicture({ isOn }: PictureProps) {
  return (
    <View
      className={joinClasses(
        "h-8 w-[52px] flex-row items-center rounded-full border-2 px-0.5",
        isOn
          ? "justify-end border-switch-active-track bg-switch-active-track"
          : "justify-start border-switch-inactive-thumb bg-switch-inactive-track"
      )}
    >
      <View
        className={joinClasses(
          "h-6 w-6 items-center justify-center rounded-full",
          isOn ? "bg-switch-active-thumb" : "bg-switch-inactive-thumb"
        )}
      >
        <SymbolView
          name={isOn ? "checkmark" : "xmark"}
          size={13}
          tintColorClassName={isOn ? "accent-switch-active-track" : "accent-switch-inactive-track"}
        />
      </View>
    </View>
  )
}

/** The system's switch, drawn as disabled so that no key reaches it. In the app's own colours that cannot be seen. */
function SystemPicture({ isOn }: PictureProps) {
  const colours = useUniwindTheme()
  const thumb = colours[isOn ? "--color-switch-active-thumb" : "--color-switch-inactive-thumb"]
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
      value={isOn}
      disabled
    />
  )
}

type ThemedSwitchProps = Pick<SwitchProps, "accessibilityLabel" | "disabled" | "onValueChange" | "value">

/** Shows `value` and only reports presses. */
export function ThemedSwitch({
  accessibilityLabel,
  disabled = false,
  onValueChange,
  value = false
}: ThemedSwitchProps) {
  const { materialYouStyleLayoutActive } = useAppearancePreferences()
  const Picture = materialYouStyleLayoutActive ? MaterialYouPicture : SystemPicture
  return (
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel={accessibilityLabel}
      aria-checked={value}
      disabled={disabled}
      hitSlop={8}
      onPress={() => void onValueChange?.(!value)}
      className={joinClasses("rounded-full active:opacity-70", disabled && "opacity-40")}
    >
      {/* The system's switch would take each touch, also one that was meant for what was there before. */}
      <View {...outOfReach(true)}>
        <Picture isOn={value} />
      </View>
    </Pressable>
  )
}
