import { Pressable, View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { AppText } from "../theme/text/AppText"
import { AppTextInput, type AppTextInputProps } from "../theme/text/AppTextInput"

// What every card has in common on which the agent lets the user decide.

export interface QuestionOptionRowProps {
  /** For screen readers: one choice, or several. */
  readonly role: "radio" | "checkbox"
  readonly selected: boolean
  readonly disabled: boolean
  readonly label: string
  readonly description?: string | undefined
  readonly recommended?: boolean | undefined
  readonly onPress: () => void
}

export function QuestionOptionRow(props: QuestionOptionRowProps) {
  const { description, disabled, label, onPress, recommended, role, selected } = props
  return (
    <Pressable
      accessibilityRole={role}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "min-h-12 flex-row items-center gap-3 rounded-2xl border px-3.5 py-2.5 active:opacity-70",
        selected ? "border-primary bg-primary/10" : "border-border",
        disabled && "opacity-55"
      )}
    >
      <View
        className={joinClasses(
          "h-5 w-5 items-center justify-center rounded-md border",
          selected ? "border-primary bg-primary" : "border-icon-subtle bg-card-alt"
        )}
      >
        {selected && <SymbolView name="checkmark" size={13} tintColorClassName="accent-primary-foreground" />}
      </View>
      <View className="min-w-0 flex-1">
        <View className="flex-row flex-wrap items-center gap-x-2">
          <AppText className="font-orvel-medium text-base">{label}</AppText>
          {recommended && (
            <View className="rounded-md bg-subtle px-1.5 py-0.5">
              <AppText className="font-orvel-bold text-2xs text-foreground-secondary">推荐</AppText>
            </View>
          )}
        </View>
        {description ? <AppText className="text-sm text-foreground-secondary">{description}</AppText> : null}
      </View>
    </Pressable>
  )
}

/** An answer in the user's own words. */
export function QuestionCustomInput(props: AppTextInputProps) {
  return (
    <AppTextInput
      accessibilityLabel="自己回答"
      placeholder="或说说你打算怎么做"
      returnKeyType="done"
      {...props}
    />
  )
}

export const questionPrimaryLabel = (busy: boolean, isLast: boolean): string => {
  if (busy) return "提交中…"
  return isLast ? "提交答案" : "下一题"
}

export interface QuestionActionAreaProps {
  /** None on the first question. */
  readonly onPrevious?: (() => void) | undefined
  readonly previousDisabled: boolean
  readonly primaryBusy: boolean
  readonly primaryDisabled: boolean
  readonly primaryLabel: string
  readonly onPrimary: () => void
}

export function QuestionActionArea(props: QuestionActionAreaProps) {
  const { onPrevious, onPrimary, previousDisabled, primaryBusy, primaryDisabled, primaryLabel } = props
  return (
    <View className="flex-row gap-2.5">
      {onPrevious && (
        <Pressable
          accessibilityRole="button"
          disabled={previousDisabled}
          onPress={onPrevious}
          className="min-h-12 flex-1 items-center justify-center rounded-full bg-subtle px-5 active:opacity-70"
        >
          <AppText className="font-orvel-bold text-base text-foreground-muted">上一题</AppText>
        </Pressable>
      )}
      <Pressable
        accessibilityRole="button"
        aria-busy={primaryBusy}
        disabled={primaryDisabled}
        onPress={onPrimary}
        className={joinClasses(
          "min-h-12 flex-1 items-center justify-center rounded-full px-5 active:opacity-70",
          primaryDisabled ? "bg-subtle" : "bg-primary"
        )}
      >
        <AppText
          className={joinClasses(
            "font-orvel-bold text-base",
            primaryDisabled ? "text-foreground-tertiary" : "text-primary-foreground"
          )}
        >
          {primaryLabel}
        </AppText>
      </Pressable>
    </View>
  )
}
