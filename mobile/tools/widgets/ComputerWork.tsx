import { type ReactNode, useEffect, useState } from "react"
import { ActivityIndicator, View } from "react-native"
import Animated, { FadeIn, LinearTransition } from "react-native-reanimated"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { ModalWindow } from "../../theme/overlays/ModalWindow"
import { useLateChange } from "../../theme/presses/useLateChange"
import { AppText } from "../../theme/text/AppText"
import { fadeAway } from "./fadeAway"
import { elapsedLabel, percentTrailing, type StepState, type WorkStep } from "./workSteps"

const COME = FadeIn.duration(200)
const CARD_COMES = FadeIn.duration(220)
const CARD_GROWS = LinearTransition.duration(200)

const STATE_NAMES: Readonly<Record<StepState, string>> = {
  done: "已完成",
  active: "进行中",
  pending: "还没开始"
}

function StepIcon({ state }: Pick<WorkStep, "state">) {
  if (state === "done") {
    return <SymbolView name="checkmark.circle.fill" size={20} tintColorClassName="accent-icon" />
  }
  if (state === "active") return <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
  return <View className="h-3.5 w-3.5 rounded-full border-2 border-foreground-muted/40" />
}

function StepRow({ label, state, trailing }: WorkStep) {
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel={[label, STATE_NAMES[state], trailing].filter(Boolean).join("，")}
      className="min-h-8 flex-row items-center gap-3"
    >
      <Animated.View
        key={state}
        entering={COME}
        // Browsers read what is in the row, and not the row's name.
        accessibilityRole="image"
        accessibilityLabel={STATE_NAMES[state]}
        className="h-6 w-6 items-center justify-center"
      >
        <StepIcon state={state} />
      </Animated.View>
      <AppText
        className={joinClasses("min-w-0 flex-1 text-base", state === "pending" && "text-foreground-muted")}
      >
        {label}
      </AppText>
      {trailing !== undefined && (
        <AppText className="text-sm text-foreground-muted tabular-nums">{trailing}</AppText>
      )}
    </View>
  )
}

/** The progress of a download, above the buttons that wait for it. `fraction` is null while the file's size isn't known. */
export function DownloadRow({ fraction }: { readonly fraction: number | null }) {
  return (
    <Animated.View entering={COME} exiting={fadeAway}>
      <StepRow label="下载到手机" state="active" trailing={percentTrailing(fraction)} />
    </Animated.View>
  )
}

/** How long the work has taken so far. It has a clock of its own, so that nothing else is drawn each second. */
export function ElapsedText({ startedAt }: { readonly startedAt: number }) {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  const label = elapsedLabel(startedAt, now)
  return (
    label && (
      <Animated.View entering={COME}>
        <AppText className="text-sm text-foreground-muted tabular-nums">{label}</AppText>
      </Animated.View>
    )
  )
}

interface ComputerWorkCardProps {
  readonly steps: ReadonlyArray<WorkStep>
  readonly startedAt: number
  readonly title?: string
  readonly footnote?: string
  /** True for a card without a background of its own, for a place that has one. */
  readonly flat?: boolean
  readonly children?: ReactNode
}

/** How far a computer has got with what it was given. */
export function ComputerWorkCard(props: ComputerWorkCardProps) {
  const { children, flat = false, footnote, startedAt, steps, title } = props
  useLateChange()
  return (
    <Animated.View
      entering={CARD_COMES}
      exiting={fadeAway}
      layout={CARD_GROWS}
      className={joinClasses("gap-3", flat ? "p-1" : "rounded-[24px] bg-card p-5")}
    >
      {title !== undefined && (
        <AppText accessibilityRole="header" className="pb-1 text-center font-orvel-bold text-lg">
          {title}
        </AppText>
      )}
      <View accessibilityLiveRegion="polite" className="gap-3">
        {steps.map((step) => (
          <StepRow key={step.label} {...step} />
        ))}
      </View>
      <View className="items-center gap-1">
        <ElapsedText startedAt={startedAt} />
        {footnote !== undefined && (
          <AppText className="text-center text-xs text-foreground-muted">{footnote}</AppText>
        )}
      </View>
      {children}
    </Animated.View>
  )
}

const stay = () => undefined

/** Covers the screen while a computer takes something over. The user cannot close it. */
export function ComputerWorkSheet({ children }: { readonly children: ReactNode }) {
  const { bottom } = useSafeAreaInsets()
  return (
    <ModalWindow onBack={stay} className="justify-end">
      <View
        accessibilityViewIsModal
        className="z-10 w-full max-w-[560px] self-center rounded-t-[28px] bg-sheet-solid px-5 pt-5"
        style={{ paddingBottom: Math.max(bottom, 12) + 4 }}
      >
        {children}
      </View>
    </ModalWindow>
  )
}
