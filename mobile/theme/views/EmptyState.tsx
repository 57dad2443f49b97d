import type { ReactNode } from "react"
import { ActivityIndicator, ScrollView, View } from "react-native"
import { useGoBack } from "../navigation/useGoBack"
import { useLateChange } from "../presses/useLateChange"
import { AppText } from "../text/AppText"
import { AfterAMoment } from "./AfterAMoment"
import { Button } from "./Button"
import { AndroidScreenHeader } from "./ScreenHeader"

export interface EmptyStateProps {
  readonly title: string
  readonly detail?: string | undefined
  /** The button shows only with both its label and what it does. */
  readonly actionLabel?: string | undefined
  readonly onAction?: (() => void) | undefined
  /** What else can be done, below the first button. */
  readonly children?: ReactNode
}

/** Says why there is nothing to see, or that it could not be loaded, and offers what to do next. */
export function EmptyState({ actionLabel, children, detail, onAction, title }: EmptyStateProps) {
  return (
    <View className="w-full max-w-[430px] items-center self-center p-8">
      <AppText
        accessibilityRole="header"
        textBreakStrategy="balanced"
        className="text-center font-orvel-bold text-xl web:text-balance"
      >
        {title}
      </AppText>
      {detail !== undefined && (
        <AppText
          selectable
          textBreakStrategy="balanced"
          className="mt-2 text-center text-base leading-normal text-foreground-muted web:text-balance"
        >
          {detail}
        </AppText>
      )}
      {actionLabel && onAction && <Button className="mt-5" label={actionLabel} onPress={onAction} />}
      {children}
    </View>
  )
}

/** Says that something is on its way, if that takes longer than a moment. */
export function Waiting({ text }: { readonly text?: string | undefined }) {
  useLateChange()
  return (
    <AfterAMoment>
      <View className="items-center gap-3 p-8">
        <ActivityIndicator accessibilityLabel={text ?? "正在加载"} colorClassName="accent-icon-muted" />
        {text !== undefined && (
          <AppText className="text-center text-base text-foreground-muted">{text}</AppText>
        )}
      </View>
    </AfterAMoment>
  )
}

interface InPlaceProps {
  /** Makes this a whole screen, with a header that leads back. */
  readonly screenTitle?: string | undefined
  /** What the header's way back does, if not the usual. */
  readonly onBack?: (() => void) | undefined
}

function Header({ onBack, title }: Pick<InPlaceProps, "onBack"> & { readonly title: string }) {
  const goBack = useGoBack()
  return <AndroidScreenHeader title={title} onBack={onBack ?? goBack} />
}

/** Shows its children in the middle of the room there is. Large letters may need more: then it scrolls. */
function InPlace({ children, onBack, screenTitle }: InPlaceProps & { readonly children: ReactNode }) {
  return (
    <View className="min-h-0 flex-1 bg-screen">
      {screenTitle !== undefined && <Header title={screenTitle} onBack={onBack} />}
      <ScrollView
        keyboardShouldPersistTaps="handled"
        className="flex-1"
        contentContainerClassName="grow justify-center"
      >
        {children}
      </ScrollView>
    </View>
  )
}

/** An `EmptyState` in place of everything that a screen or a pane would show. */
export const EmptyScreen = ({ onBack, screenTitle, ...state }: InPlaceProps & EmptyStateProps) => (
  <InPlace screenTitle={screenTitle} onBack={onBack}>
    <EmptyState {...state} />
  </InPlace>
)

export const WaitingScreen = ({ text, ...place }: InPlaceProps & { readonly text?: string }) => (
  <InPlace {...place}>
    <Waiting text={text} />
  </InPlace>
)
