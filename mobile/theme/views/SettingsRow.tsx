import { type NavigationProp, type ParamListBase, useNavigation } from "@react-navigation/native"
import { Keyboard, Pressable, View } from "react-native"
import { SymbolView } from "../icons/SymbolView"
import type { SymbolName } from "../icons/symbolIcons"
import { joinClasses } from "../joinClasses"
import { RowText } from "../text/AppText"
import { openSettings, type SettingsScreen } from "./openSettings"

interface RowContent {
  readonly icon: SymbolName
  readonly label: string
  readonly description?: string | undefined
  readonly value?: string | undefined
  readonly disabled?: boolean | undefined
}

interface SettingsRowProps extends RowContent {
  /** A screen of the settings sheet; goes before the other two ways to act. */
  readonly target?: SettingsScreen | undefined
  /** A route of the root navigation; goes before `onPress`. */
  readonly fullScreenTarget?: string | undefined
  readonly onPress?: (() => void) | undefined
}

function Row({
  icon,
  label,
  description,
  value,
  disabled = false,
  accessibilityLabel,
  onPress
}: RowContent & {
  readonly accessibilityLabel?: string
  readonly onPress: (() => void) | undefined
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses("flex-row items-center gap-4 p-4 active:bg-subtle", disabled && "opacity-45")}
    >
      <SymbolView name={icon} size={22} tintColorClassName="accent-icon" />
      {description ? (
        <View className="min-w-24 flex-1 gap-0.5">
          <RowText className="text-lg">{label}</RowText>
          <RowText className="text-sm text-foreground-muted">{description}</RowText>
        </View>
      ) : (
        <RowText className="shrink-0 text-lg">{label}</RowText>
      )}
      <View className={joinClasses("min-w-0 shrink flex-row justify-end", !description && "flex-1")}>
        {value ? (
          <View className="max-w-[180px] min-w-0 shrink">
            <RowText ellipsizeMode="middle" className="text-right text-base text-foreground-muted">
              {value}
            </RowText>
          </View>
        ) : null}
      </View>
      <SymbolView name="chevron.right" size={16} weight="semibold" tintColorClassName="accent-chevron" />
    </Pressable>
  )
}

function NavigatingRow({
  target,
  fullScreenTarget,
  ...content
}: RowContent & Pick<SettingsRowProps, "target" | "fullScreenTarget">) {
  const navigation = useNavigation<NavigationProp<ParamListBase>>()
  const open = () => {
    if (target !== undefined) {
      openSettings(navigation, { screen: "SettingsContent", params: { screen: target } })
    } else if (fullScreenTarget !== undefined) {
      Keyboard.dismiss()
      navigation.navigate(fullScreenTarget)
    }
  }
  return <Row {...content} accessibilityLabel={content.label} onPress={open} />
}

/** One line of a settings list: it opens a screen, or does what its `onPress` says. */
export function SettingsRow({ target, fullScreenTarget, onPress, ...content }: SettingsRowProps) {
  return target === undefined && fullScreenTarget === undefined ? (
    <Row {...content} onPress={onPress} />
  ) : (
    <NavigatingRow {...content} target={target} fullScreenTarget={fullScreenTarget} />
  )
}
