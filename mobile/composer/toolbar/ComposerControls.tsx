import type { ReactNode } from "react"
import { Pressable } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { joinClasses } from "../../theme/joinClasses"
import { DecidingView } from "../../theme/presses/DecidingView"
import { AppText } from "../../theme/text/AppText"
import { type BrandedModel, ModelBrandIcon } from "../models/ModelBrandIcon"

// What stands below the text of a composer. Each control is 36 high on screen, and 44 for the finger.

const ICON_SIZE = 16

interface RoundButtonProps {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: () => void
}

function RoundButton({ accessibilityLabel, icon, onPress }: RoundButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      hitSlop={4}
      onPress={onPress}
      className="h-9 w-9 items-center justify-center rounded-full bg-composer-control active:opacity-70"
    >
      <SymbolView name={icon} size={ICON_SIZE} tintColorClassName="accent-icon" />
    </Pressable>
  )
}

export const ComposerPlusButton = ({ onPress }: Pick<RoundButtonProps, "onPress">) => (
  <RoundButton accessibilityLabel="添加附件" icon="plus" onPress={onPress} />
)

export const ComposerMicButton = ({ onPress }: Pick<RoundButtonProps, "onPress">) => (
  <RoundButton accessibilityLabel="语音输入" icon="mic" onPress={onPress} />
)

/** Takes away what the pill before it names. */
export const ComposerRemoveButton = (props: Omit<RoundButtonProps, "icon">) => (
  <RoundButton {...props} icon="xmark" />
)

interface ComposerInlineControlProps {
  readonly label: string
  readonly accessibilityLabel?: string | undefined
  readonly icon?: SymbolName | undefined
  /** Drawn in place of the icon. */
  readonly iconNode?: ReactNode
  /** Without one it only says something. */
  readonly onPress?: (() => void) | undefined
  readonly className?: string | false | undefined
}

/** A pill that names a choice. In a crowded row its label shortens. */
export function ComposerInlineControl({
  accessibilityLabel,
  className,
  icon,
  iconNode,
  label,
  onPress
}: ComposerInlineControlProps) {
  return (
    <Pressable
      disabled={onPress === undefined}
      {...(onPress && {
        accessibilityRole: "button",
        accessibilityLabel: accessibilityLabel ?? label,
        onPress
      })}
      hitSlop={4}
      className={joinClasses(
        "h-9 min-w-10 max-w-[50%] shrink flex-row items-center gap-2 rounded-full bg-composer-control px-3 active:opacity-70",
        className
      )}
    >
      {iconNode ?? (icon && <SymbolView name={icon} size={ICON_SIZE} tintColorClassName="accent-icon" />)}
      <AppText numberOfLines={1} className="shrink font-orvel-semibold text-xs">
        {label}
      </AppText>
    </Pressable>
  )
}

interface ComposerModelPillProps {
  /** Without a slug it only says that there is none. */
  readonly model: BrandedModel
  /** In place of its name, and short enough to be read in any row. */
  readonly label?: string | undefined
  /** Nothing else in its row needs room for a name. */
  readonly isAlone: boolean
  readonly onPress: () => void
}

export const ComposerModelPill = ({ isAlone, label, model, onPress }: ComposerModelPillProps) => (
  <ComposerInlineControl
    label={label ?? model.label}
    accessibilityLabel={`选择模型，当前${label ?? model.label}`}
    iconNode={model.slug !== "" && <ModelBrandIcon model={model} size={ICON_SIZE} />}
    onPress={onPress}
    className={isAlone ? "max-w-full" : label !== undefined && "shrink-0"}
  />
)

export interface ComposerActionButtonProps {
  readonly accessibilityLabel: string
  readonly icon: "arrow.up" | "stop.fill"
  /** "danger" ends what is running. */
  readonly variant: "primary" | "danger"
  readonly disabled?: boolean
  readonly onPress: () => void
}

/** Sends, or stops. Who taps twice must not stop what the first tap has sent: the button is another by then. */
export function ComposerActionButton({
  accessibilityLabel,
  disabled = false,
  icon,
  onPress,
  variant
}: ComposerActionButtonProps) {
  const isStop = variant === "danger" && !disabled
  return (
    <DecidingView isDeciding={isStop}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={accessibilityLabel}
        disabled={disabled}
        hitSlop={4}
        onPress={onPress}
        className={joinClasses(
          "h-9 w-9 items-center justify-center rounded-full bg-send active:opacity-70",
          isStop && "bg-foreground",
          disabled && "bg-send-disabled"
        )}
      >
        <SymbolView
          name={icon}
          size={ICON_SIZE}
          weight="semibold"
          tintColorClassName={isStop ? "accent-screen" : "accent-send-foreground"}
        />
      </Pressable>
    </DecidingView>
  )
}
