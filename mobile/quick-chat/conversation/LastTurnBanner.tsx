import { useAtomValue } from "@effect/atom-react/Hooks"
import { Pressable, View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { quickTurnsAtom } from "../cells/quickChatAtoms"
import { useQuickChatModels } from "../cells/quickChatModels"
import { brokenAnswerText } from "../feed/brokenAnswers"
import type { QuickStoredTurn } from "../store/quickConversations"
import { askAgain, quickRefusalAtom } from "../turns/askQuickly"

function Banner({
  isRefusal = false,
  onRetry,
  text
}: {
  readonly text: string
  readonly isRefusal?: boolean
  readonly onRetry?: (() => void) | undefined
}) {
  return (
    <View
      accessibilityLiveRegion="polite"
      className="min-h-11 flex-row items-center gap-3 rounded-2xl border border-border bg-card px-4"
    >
      <AppText
        className={joinClasses(
          "min-w-0 flex-1 py-2 text-sm",
          isRefusal ? "text-danger-foreground" : "text-foreground-muted"
        )}
      >
        {text}
      </AppText>
      {onRetry && (
        <Pressable
          accessibilityRole="button"
          onPress={onRetry}
          className="min-h-11 justify-center px-1 active:opacity-60"
        >
          <AppText className="font-orvel-semibold text-sm">重试</AppText>
        </Pressable>
      )}
    </View>
  )
}

/** Says how the last answer ended, unless it is complete. */
export function LastTurnBanner({ conversationId }: { readonly conversationId: string }) {
  const refusal = useAtomValue(quickRefusalAtom(conversationId))
  const last = useAtomValue(quickTurnsAtom(conversationId), (turns): QuickStoredTurn | undefined =>
    turns.at(-1)
  )
  const { selectedModel } = useQuickChatModels()
  // The question stands in the field again, where it can be sent.
  if (refusal !== null) return <Banner isRefusal text={refusal} />
  const text = last && brokenAnswerText(last)
  if (!text) return null
  const isWanted = last.status === "failed" || last.turn.answer.text.trim() === ""
  return (
    <Banner
      text={text}
      onRetry={isWanted && selectedModel !== null ? () => void askAgain(last.turn, selectedModel) : undefined}
    />
  )
}
