import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { type BrandedModel, ModelBrandIcon } from "../../models/ModelBrandIcon"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { useAfterTyping } from "../../theme/presses/useAfterTyping"
import { useMeaning } from "../../theme/presses/useMeaning"
import { AppText } from "../../theme/text/AppText"
import { sendKeysTooltip } from "./sendKeysTooltip"
import type { PillInRow } from "./wordsInRow"

// What stands below the text of a composer. Each control is 36 high on screen, and 44 for the finger.

const ICON_SIZE = 16

interface RoundButtonProps {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: (() => void) | undefined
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

export const ComposerSkillsButton = ({ onPress }: Pick<RoundButtonProps, "onPress">) => (
  <RoundButton accessibilityLabel="技能" icon="sparkles" onPress={useAfterTyping(onPress)} />
)

export const ComposerMicButton = ({ onPress }: Pick<RoundButtonProps, "onPress">) => (
  <RoundButton accessibilityLabel="语音输入" icon="mic" onPress={onPress} />
)

/** A choice with one short word. */
export interface ComposerControl extends PillInRow {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: () => void
}

interface ShortPillProps extends Omit<ComposerControl, "icon"> {
  readonly icon: ReactNode
  /** False where the row has no room for the word: only the icon is shown. */
  readonly hasWord: boolean
}

const ShortPill = ({
  accessibilityLabel,
  hasWord,
  icon,
  isRemovable = false,
  onPress,
  word
}: ShortPillProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={accessibilityLabel}
    hitSlop={4}
    onPress={onPress}
    className="h-9 flex-row items-center rounded-full bg-composer-control px-3 active:opacity-70"
  >
    {icon}
    {hasWord && (
      <AppText numberOfLines={1} className="ml-2 font-orvel-semibold text-xs">
        {word}
      </AppText>
    )}
    {isRemovable && (
      <View className="ml-1">
        <SymbolView name="xmark" size={10} tintColorClassName="accent-icon-muted" />
      </View>
    )}
  </Pressable>
)

export const ComposerShortControl = ({
  control: { icon, ...control },
  hasWord
}: {
  readonly control: ComposerControl
  readonly hasWord: boolean
}) => (
  <ShortPill
    {...control}
    hasWord={hasWord}
    icon={<SymbolView name={icon} size={ICON_SIZE} tintColorClassName="accent-icon" />}
  />
)

interface ComposerCaseLineProps {
  /** The name of the case, or of the computer that is asked without one. */
  readonly label: string
  /** The case's computer, where there are several. The first to be cut if there is no room for both. */
  readonly place?: string | undefined
  readonly icon?: SymbolName | undefined
  readonly accessibilityLabel?: string | undefined
  /** Without it the line is plain text and no button. */
  readonly onPress?: (() => void) | undefined
  readonly removeLabel?: string | undefined
  readonly onRemove?: (() => void) | undefined
}

/**
 * Names the case above the text, like the addressee of a letter. On a line of its own, two cases of one client can be told
 * apart.
 */
export function ComposerCaseLine({
  accessibilityLabel,
  icon = "folder",
  label,
  onPress,
  onRemove,
  place,
  removeLabel
}: ComposerCaseLineProps) {
  return (
    <View className="shrink-0 flex-row px-2 pt-2">
      <View className="min-h-8 shrink flex-row items-center rounded-full bg-composer-control">
        <Pressable
          disabled={onPress === undefined}
          {...(onPress && {
            accessibilityRole: "button",
            accessibilityLabel: accessibilityLabel ?? label,
            onPress
          })}
          hitSlop={6}
          className="min-h-8 min-w-0 shrink flex-row items-center gap-2 py-1 pr-1 pl-3 active:opacity-70"
        >
          <SymbolView name={icon} size={14} tintColorClassName="accent-icon" />
          <View className="min-w-0 shrink flex-row gap-2">
            {/* The label never gets narrower to make room for the place: it would lose its end. */}
            <AppText numberOfLines={2} className="max-w-full shrink-0 font-orvel-semibold text-xs">
              {label}
            </AppText>
            {place !== undefined && (
              <AppText numberOfLines={1} className="min-w-0 shrink text-xs text-foreground-muted">
                {place}
              </AppText>
            )}
          </View>
        </Pressable>
        {onRemove ? (
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={removeLabel}
            hitSlop={6}
            onPress={onRemove}
            className="h-8 w-8 items-center justify-center active:opacity-60"
          >
            <SymbolView name="xmark" size={11} tintColorClassName="accent-icon-muted" />
          </Pressable>
        ) : (
          <View className="w-2" />
        )}
      </View>
    </View>
  )
}

interface ComposerModelPillProps {
  /** The chosen model. Without a slug, the pill only says that none is chosen. */
  readonly model: BrandedModel
  /** A short word in place of the model's name. It is shown whole or not at all. */
  readonly label?: string | undefined
  /** Whether the row has room for `label`. */
  readonly hasWord: boolean
  /** True if nothing else in the row needs room for a name. */
  readonly isAlone: boolean
  readonly onPress: () => void
}

export function ComposerModelPill({ hasWord, isAlone, label, model, onPress }: ComposerModelPillProps) {
  const brand = model.slug !== "" && <ModelBrandIcon model={model} size={ICON_SIZE} />
  const accessibilityLabel = `选择模型，当前${label ?? model.label}`
  if (label !== undefined && brand) {
    return <ShortPill {...{ accessibilityLabel, hasWord, onPress }} icon={brand} word={label} />
  }
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      hitSlop={4}
      onPress={onPress}
      className={joinClasses(
        "h-9 min-w-10 max-w-[50%] shrink flex-row items-center gap-2 rounded-full bg-composer-control px-3 active:opacity-70",
        isAlone && "max-w-full"
      )}
    >
      {brand}
      <AppText numberOfLines={1} className="shrink font-orvel-semibold text-xs">
        {label ?? model.label}
      </AppText>
    </Pressable>
  )
}

export interface ComposerActionButtonProps {
  readonly accessibilityLabel: string
  readonly icon: "arrow.up" | "stop.fill"
  /** "danger" ends what is running. */
  readonly variant: "primary" | "danger"
  readonly disabled?: boolean
  readonly onPress: () => void
}

interface ActionPressProps extends Omit<ComposerActionButtonProps, "icon" | "variant"> {
  readonly isStop: boolean
  readonly className: string
  readonly hitSlop?: number
  readonly children: ReactNode
}

/** The button that sends, or stops. */
export function ActionPress({ isStop, ...press }: ActionPressProps) {
  useMeaning(isStop)
  return <Pressable ref={sendKeysTooltip(!isStop)} accessibilityRole="button" {...press} />
}

export function ComposerActionButton({
  disabled = false,
  icon,
  variant,
  ...press
}: ComposerActionButtonProps) {
  const isStop = variant === "danger" && !disabled
  return (
    <ActionPress
      {...press}
      isStop={isStop}
      disabled={disabled}
      hitSlop={4}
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
    </ActionPress>
  )
}
