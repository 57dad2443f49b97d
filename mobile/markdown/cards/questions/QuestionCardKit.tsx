import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useUniwindTheme } from "../../../theme/appearance/appearance"
import { LineIcon } from "../../../theme/icons/LineIcon"
import { joinClasses } from "../../../theme/joinClasses"
import { catchSecondTap } from "../../../theme/presses/pressGuard"
import { useAfterTyping } from "../../../theme/presses/useAfterTyping"
import { AppText } from "../../../theme/text/AppText"
import { AppTextInput, type AppTextInputProps } from "../../../theme/text/AppTextInput"
import { useTouchTargetHitSlop } from "../../../theme/touchTarget"

// The parts of all cards on which the user answers an agent. They do not store what is chosen.

interface LabelProps {
  readonly className?: string | undefined
  readonly children: ReactNode
}

export function QuestionHeaderLabel({ className, children }: LabelProps) {
  return (
    <AppText className={joinClasses("font-orvel-bold text-xs text-foreground-muted", className)}>
      {children}
    </AppText>
  )
}

/** Shows which question of how many this is. `index` counts from 1. */
export function QuestionProgressText({ index, total }: { readonly index: number; readonly total: number }) {
  return (
    <AppText className="shrink-0 text-xs text-foreground-muted">
      第 {index} / {total} 题
    </AppText>
  )
}

function QuestionRecommendedChip() {
  return (
    <View className="rounded-md bg-subtle px-1.5 py-0.5">
      <AppText className="font-orvel-bold text-2xs text-foreground-secondary">推荐</AppText>
    </View>
  )
}

function QuestionOptionCheckbox({ checked }: { readonly checked: boolean }) {
  const colours = useUniwindTheme()
  return (
    <View
      className={joinClasses(
        "h-5 w-5 items-center justify-center rounded-md border",
        checked ? "border-primary bg-primary" : "border-icon-subtle bg-card-alt"
      )}
    >
      {checked && <LineIcon name="sf_checkmark" size={13} color={colours["--color-primary-foreground"]} />}
    </View>
  )
}

export interface QuestionOption {
  readonly key: string
  readonly label: string
  readonly description?: string | undefined
  readonly recommended?: boolean | undefined
  readonly selected: boolean
  readonly onPress: () => void
  /** Shown below the option, such as a field for the user's own words. */
  readonly content?: ReactNode
}

interface OptionListProps {
  /** For screen readers: one choice, or several. */
  readonly role: "radio" | "checkbox"
  readonly disabled: boolean
}

function QuestionOptionRow({
  disabled,
  option,
  role
}: OptionListProps & { readonly option: QuestionOption }) {
  const { content, description, label, onPress, recommended, selected } = option
  return (
    <View
      className={joinClasses(
        "rounded-2xl border",
        selected ? "border-primary bg-primary/10" : "border-border",
        disabled && "opacity-55"
      )}
    >
      <Pressable
        accessibilityRole={role}
        aria-checked={selected}
        disabled={disabled}
        onPress={onPress}
        className="min-h-12 flex-row items-center gap-3 px-3.5 py-2.5 active:opacity-70"
      >
        <QuestionOptionCheckbox checked={selected} />
        <View className="min-w-0 flex-1">
          <View className="flex-row flex-wrap items-center gap-x-2">
            <AppText className="shrink font-orvel-medium text-base">{label}</AppText>
            {recommended && <QuestionRecommendedChip />}
          </View>
          {description ? (
            <AppText className="text-sm text-foreground-secondary">{description}</AppText>
          ) : null}
        </View>
      </Pressable>
      {content}
    </View>
  )
}

export function QuestionOptions({
  name,
  options,
  ...list
}: OptionListProps & {
  /** The question, for screen readers. */
  readonly name: string
  readonly options: ReadonlyArray<QuestionOption>
}) {
  return (
    <View role={list.role === "radio" ? "radiogroup" : "group"} accessibilityLabel={name} className="gap-2">
      {options.map((option) => (
        <QuestionOptionRow key={option.key} {...list} option={option} />
      ))}
    </View>
  )
}

/** An answer in the user's own words. */
export function QuestionCustomInput(props: AppTextInputProps) {
  return (
    <AppTextInput
      accessibilityLabel="自己回答"
      placeholder="或说说你打算怎么做"
      returnKeyType="done"
      // On a phone that lies on its side, Android would cover the question with a field of its own.
      disableFullscreenUI
      {...props}
    />
  )
}

export const questionPrimaryLabel = (busy: boolean, isLast: boolean): string => {
  if (busy) return "提交中…"
  return isLast ? "提交答案" : "下一题"
}

interface PrimaryButtonProps {
  readonly label: string
  readonly busy: boolean
  readonly disabled: boolean
  readonly onPress: () => void
}

function QuestionPrimaryButton({ busy, disabled, label, onPress }: PrimaryButtonProps) {
  const touchTarget = useTouchTargetHitSlop({ minimumSlop: 6 })
  return (
    <Pressable
      {...touchTarget}
      accessibilityRole="button"
      aria-busy={busy}
      disabled={disabled}
      onPress={useAfterTyping(onPress, disabled)}
      className={joinClasses(
        "min-h-12 flex-1 items-center justify-center rounded-full px-3 active:opacity-70",
        disabled ? "bg-subtle" : "bg-primary"
      )}
    >
      <AppText
        className={joinClasses(
          "font-orvel-bold text-base",
          disabled ? "text-foreground-tertiary" : "text-primary-foreground"
        )}
      >
        {label}
      </AppText>
    </Pressable>
  )
}

export interface QuestionActionAreaProps {
  /** Tells the user why she can't go on yet. */
  readonly hint?: string | undefined
  /** Goes back to the previous question. Absent on the first one. */
  readonly onPrevious?: (() => void) | undefined
  readonly previousDisabled: boolean
  readonly primaryBusy: boolean
  readonly primaryDisabled: boolean
  readonly primaryLabel: string
  readonly onPrimary: () => void
}

export function QuestionActionArea(props: QuestionActionAreaProps) {
  const { hint, onPrevious, onPrimary, previousDisabled, primaryBusy, primaryDisabled, primaryLabel } = props
  const goOn = () => {
    // The next question has a button at the same place, which the second tap of a double tap must not press.
    catchSecondTap()
    onPrimary()
  }
  return (
    <View className="gap-2">
      {hint !== undefined && <AppText className="text-xs text-foreground-muted">{hint}</AppText>}
      <View className="flex-row gap-2.5">
        {onPrevious && (
          <Pressable
            accessibilityRole="button"
            disabled={previousDisabled}
            onPress={onPrevious}
            className="min-h-12 flex-1 items-center justify-center rounded-full bg-subtle px-3 active:opacity-70"
          >
            <AppText className="font-orvel-bold text-base text-foreground-muted">上一题</AppText>
          </Pressable>
        )}
        <QuestionPrimaryButton
          label={primaryLabel}
          busy={primaryBusy}
          disabled={primaryDisabled}
          onPress={goOn}
        />
      </View>
    </View>
  )
}
