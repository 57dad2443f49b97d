import type { ReactNode } from "react"
import { Pressable, useWindowDimensions, View } from "react-native"
import { type BrandedModel, ModelBrandIcon } from "../../models/ModelBrandIcon"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { chosenState } from "../../theme/pickers/chosenState"
import { AppText } from "../../theme/text/AppText"
import { ActionPress, type ComposerActionButtonProps } from "./ComposerControls"

// The controls below a composer's text in the look for wide layouts: as high as a finger needs them, and flat until they
// are pressed.

const ICON_SIZE = 16

export const WideToolbarRow = ({ children }: { readonly children: ReactNode }) => (
  <View className="flex-row items-center justify-end gap-1.5 px-1.5 py-2">{children}</View>
)

interface WideRoundButtonProps {
  readonly accessibilityLabel: string
  readonly icon: "plus" | "mic"
  readonly onPress: () => void
}

export const WideRoundButton = ({ icon, ...press }: WideRoundButtonProps) => (
  <Pressable
    accessibilityRole="button"
    {...press}
    hitSlop={4}
    className="h-9 w-9 items-center justify-center rounded-full active:bg-subtle"
  >
    <SymbolView name={icon} size={18} tintColorClassName="accent-icon" />
  </Pressable>
)

/**
 * In a window that is narrower than this many letters, a control that gives way would show half a letter. It shows only its
 * icon.
 */
const LETTERS_IN_WINDOW = 20

interface ComposerInlineControlProps {
  readonly label: string
  readonly icon?: SymbolName
  /** Drawn in place of the icon. */
  readonly iconNode?: ReactNode
  readonly accessibilityLabel?: string
  readonly isSelected?: boolean
  /** True to draw the control as strongly as a selected one. */
  readonly isEmphasized?: boolean
  /** Where the choice opens: below, or on a page of its own. */
  readonly chevron?: "down" | "right"
  /** Whether its text is cut before that of others in a crowded row. */
  readonly givesWay?: boolean
  readonly disabled?: boolean
  /** Without it the control is plain text and no button. */
  readonly onPress?: () => void
}

/** Says what is chosen, such as the case, and leads to the choice. */
export function ComposerInlineControl({
  accessibilityLabel,
  chevron,
  disabled = false,
  givesWay = false,
  icon,
  iconNode,
  isEmphasized = false,
  isSelected = false,
  label,
  onPress
}: ComposerInlineControlProps) {
  const isStrong = isEmphasized || isSelected
  const tint = isStrong ? "accent-icon" : "accent-icon-muted"
  const { letterSize } = useAppearancePreferences()
  const { width } = useWindowDimensions()
  const hasWord = !givesWay || width >= letterSize * LETTERS_IN_WINDOW
  return (
    <Pressable
      disabled={disabled || onPress === undefined}
      {...(onPress && {
        accessibilityRole: "button",
        accessibilityLabel: accessibilityLabel ?? label,
        ...chosenState(isSelected),
        onPress
      })}
      className={joinClasses(
        "h-11 max-w-[190px] min-w-11 flex-row items-center gap-2 rounded-xl px-2 active:bg-subtle",
        givesWay ? "shrink" : "shrink-0",
        disabled && "opacity-45"
      )}
    >
      {iconNode ?? (icon && <SymbolView name={icon} size={ICON_SIZE} tintColorClassName={tint} />)}
      {hasWord && (
        <AppText
          numberOfLines={1}
          className={joinClasses("shrink font-orvel-medium text-sm", !isStrong && "text-foreground-muted")}
        >
          {label}
        </AppText>
      )}
      {chevron && <SymbolView name={`chevron.${chevron}`} size={10} tintColorClassName={tint} />}
    </Pressable>
  )
}

export const WideModelControl = ({
  model,
  onPress
}: {
  readonly model: BrandedModel
  readonly onPress: () => void
}) => (
  <ComposerInlineControl
    label={model.label}
    accessibilityLabel={`选择模型，当前${model.label}`}
    iconNode={<ModelBrandIcon model={model} size={ICON_SIZE} />}
    chevron="down"
    onPress={onPress}
  />
)

export function WideActionButton({ disabled = false, icon, variant, ...press }: ComposerActionButtonProps) {
  const isStop = variant === "danger"
  return (
    <ActionPress
      {...press}
      isStop={isStop && !disabled}
      disabled={disabled}
      className="h-11 w-11 items-center justify-center active:opacity-70"
    >
      <View
        className={joinClasses(
          "h-[30px] w-[30px] items-center justify-center rounded-full",
          isStop ? "bg-danger" : disabled ? "bg-primary/15" : "bg-primary"
        )}
      >
        <SymbolView
          name={icon}
          size={ICON_SIZE}
          weight="semibold"
          tintColorClassName={isStop ? "accent-danger-foreground" : "accent-primary-foreground"}
        />
      </View>
    </ActionPress>
  )
}
