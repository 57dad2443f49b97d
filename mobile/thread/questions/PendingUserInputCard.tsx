import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useIsFocused } from "@react-navigation/native"
import * as Predicate from "effect/Predicate"
import { useEffect, useState } from "react"
import { Pressable, ScrollView, useWindowDimensions, View } from "react-native"
import type { PendingQuestion, PendingUserInput } from "../../feed/requests/pendingRequests"
import {
  buildPendingUserInputAnswers,
  isPendingUserInputOptionSelected,
  type PendingUserInputDraft,
  questionOptionValue,
  setPendingUserInputCustomAnswer,
  togglePendingUserInputOptionSelection
} from "../../feed/requests/questionAnswerDrafts"
import { useRequestCaption } from "../../feed/requests/requestCaption"
import { RequestView } from "../../feed/requests/RequestView"
import { useKeptState } from "../../kept/useKeptState"
import {
  QuestionActionArea,
  QuestionCustomInput,
  QuestionHeaderLabel,
  QuestionOptions,
  questionPrimaryLabel,
  QuestionProgressText
} from "../../markdown/cards/questions/QuestionCardKit"
import { announce } from "../../platform/screen/announce"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { ControlPill } from "../../theme/views/ControlPill"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { stopThread } from "../stopThread"
import { LOW_WINDOW } from "../useIsCramped"
import {
  derivePendingUserInputMaxHeight,
  resolvePendingUserInputPage,
  resolvePendingUserInputTitle
} from "./pendingUserInputPage"
import { QuestionAttachments } from "./QuestionAttachments"
import { changeQuestionDraft, questionDraftKey, questionPageName } from "./questionDrafts"
import { dismissUserInput, submitUserInput, useIsAnswering, userInputDraftsAtom } from "./userInputAnswers"

interface PendingUserInputCardProps {
  readonly thread: ScopedThreadRef
  readonly pendingUserInput: PendingUserInput
}

interface Toggle {
  readonly onToggleCollapsed: () => void
}

function CollapsedCard({ onToggleCollapsed, pendingUserInput, thread }: PendingUserInputCardProps & Toggle) {
  const { questions, reason } = pendingUserInput
  return (
    <View className="flex-row items-center gap-2 rounded-full border border-border bg-card py-1 pr-1 pl-4">
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`展开用户输入，共 ${questions.length} 个问题`}
        onPress={onToggleCollapsed}
        className="min-h-11 min-w-0 flex-1 flex-row items-center gap-2 active:opacity-70"
      >
        <AppText numberOfLines={1} className="min-w-0 shrink font-orvel-bold text-sm">
          {resolvePendingUserInputTitle(reason)}
        </AppText>
        <AppText className="shrink-0 text-xs text-foreground-muted">{questions.length} 个问题</AppText>
        <View className="flex-1" />
        <SymbolView name="chevron.up" size={16} tintColorClassName="accent-icon-muted" />
      </Pressable>
      <ControlPill
        variant="danger"
        icon="stop.fill"
        accessibilityLabel="停止"
        onPress={() => void stopThread(thread)}
      />
    </View>
  )
}

interface QuestionProps extends PendingUserInputCardProps {
  readonly question: PendingQuestion
  readonly draft: PendingUserInputDraft | undefined
  readonly busy: boolean
}

/** Says whether the user's own words go along with a choice, or stand alone. */
const placeholderOf = (question: PendingQuestion, draft: PendingUserInputDraft | undefined): string => {
  if (question.options.length === 0) return "说说你打算怎么做"
  const isChosen = question.options.some((option) =>
    isPendingUserInputOptionSelected(question, draft, questionOptionValue(option))
  )
  return isChosen ? "补充说明，可以不写" : "或说说你打算怎么做"
}

function Question({ busy, draft, pendingUserInput, question, thread }: QuestionProps) {
  const draftKey = questionDraftKey(thread, pendingUserInput.requestId, question.id)
  return (
    <View className="gap-3">
      <View>
        {question.header !== "" && <QuestionHeaderLabel>{question.header}</QuestionHeaderLabel>}
        <AppText className="mt-0.5 text-base">{question.question}</AppText>
      </View>
      {question.multiSelect && <AppText className="-mt-2 text-xs text-foreground-muted">可多选</AppText>}
      {question.options.length > 0 && (
        <QuestionOptions
          name={question.question}
          role={question.multiSelect ? "checkbox" : "radio"}
          disabled={busy}
          options={question.options.map((option) => {
            const value = questionOptionValue(option)
            const { description, label, recommended } = option
            return {
              key: value,
              label,
              description: description === label ? undefined : description,
              recommended,
              selected: isPendingUserInputOptionSelected(question, draft, value),
              onPress: () =>
                changeQuestionDraft(draftKey, (current) =>
                  togglePendingUserInputOptionSelection(question, current, value)
                )
            }
          })}
        />
      )}
    </View>
  )
}

function OwnAnswer({ busy, draft, pendingUserInput, question, thread }: QuestionProps) {
  const { questions, requestId } = pendingUserInput
  const draftKey = questionDraftKey(thread, requestId, question.id)
  return (
    <QuestionAttachments
      thread={thread}
      draftKey={draftKey}
      otherKeys={questions
        .filter(({ id }) => id !== question.id)
        .map(({ id }) => questionDraftKey(thread, requestId, id))}
      disabled={busy}
    >
      <QuestionCustomInput
        placeholder={placeholderOf(question, draft)}
        value={draft?.customAnswer ?? ""}
        editable={!busy}
        onChangeText={(text) =>
          changeQuestionDraft(draftKey, (current) => setPendingUserInputCustomAnswer(question, current, text))
        }
      />
    </QuestionAttachments>
  )
}

// In a lower card, the header and the buttons would leave no room for the question between them. They scroll along with it.
const LOWEST_CARD_WITH_HEADER = 400
const LOWEST_CARD_WITH_BUTTONS = 220

/** A lower card leaves out its title while the user types: only the question has to be read then. */
const LOWEST_CARD_WITH_TITLE = 300

/** In a low window, a card of at least this width has the answer beside the question. */
const LEAST_WIDTH_FOR_TWO_COLUMNS = 480

/** The header's height without the status bar, for which it makes room, too. */
const SCREEN_HEADER_HEIGHT = 58

const useMaxHeight = () => {
  const { bottom, top } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  return derivePendingUserInputMaxHeight({
    windowHeight: useWindowHeight(),
    keyboardHeight,
    navigationHeaderHeight: Math.max(top, 12) + SCREEN_HEADER_HEIGHT,
    composerOverlapHeight: Math.max(bottom, 12)
  })
}

/** Announces each new question: a user of a screen reader does not see that it has come. */
const useSpokenQuestion = (
  { questions, reason }: PendingUserInput,
  question: PendingQuestion | undefined
) => {
  const title = question === questions[0] ? `这轮在等你定：${resolvePendingUserInputTitle(reason)}\n` : ""
  const words = question && title + question.question
  const isFocused = useIsFocused()
  useEffect(() => {
    if (isFocused && words) announce(words)
  }, [isFocused, words])
}

interface Paging {
  readonly index: number
  readonly setIndex: (index: number) => void
}

function ExpandedCard(props: PendingUserInputCardProps & Toggle & Paging) {
  const { index, onToggleCollapsed, pendingUserInput, setIndex, thread } = props
  const { dismissible, questions, reason, requestId } = pendingUserInput
  const drafts = useAtomValue(userInputDraftsAtom(thread))
  const busy = useIsAnswering(thread, requestId)
  const caption = useRequestCaption(thread.environmentId, "这轮在等你定")
  const maxHeight = useMaxHeight()
  // Whether or not the keyboard is open: the field must not move away as it is touched.
  const isOnItsSide = useWindowHeight() < LOW_WINDOW
  const { width: windowWidth } = useWindowDimensions()
  const [width, setWidth] = useState(windowWidth)
  const keyboardHeight = useKeyboardHeight()
  const page = resolvePendingUserInputPage(questions, index, drafts)
  useSpokenQuestion(pendingUserInput, page?.question)
  if (page === null) return null
  const isUnanswered = page.isLast
    ? buildPendingUserInputAnswers(questions, drafts) === null
    : !page.currentAnswered
  const header = (
    // The whole header can be pressed. A screen reader reads its text and its button one by one instead.
    <Pressable
      accessible={false}
      focusable={false}
      onPress={onToggleCollapsed}
      className="min-h-11 flex-row items-center gap-3 active:opacity-70"
    >
      <View className="min-w-0 flex-1">
        <View className="flex-row flex-wrap gap-x-3">
          <QuestionHeaderLabel>{caption}</QuestionHeaderLabel>
          {page.total > 1 && <QuestionProgressText index={page.index + 1} total={page.total} />}
        </View>
        <AppText accessibilityRole="header" className="mt-0.5 font-orvel-bold text-lg">
          {resolvePendingUserInputTitle(reason)}
        </AppText>
      </View>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="收起用户输入"
        onPress={onToggleCollapsed}
        className="h-9 w-9 items-center justify-center rounded-full bg-subtle"
      >
        <SymbolView name="chevron.down" size={16} tintColorClassName="accent-icon-muted" />
      </Pressable>
    </Pressable>
  )
  const buttons = (
    <QuestionActionArea
      onPrevious={page.isFirst ? undefined : () => setIndex(page.index - 1)}
      previousDisabled={busy}
      primaryBusy={busy}
      primaryDisabled={busy || isUnanswered}
      primaryLabel={questionPrimaryLabel(busy, page.isLast)}
      onPrimary={() =>
        page.isLast ? void submitUserInput(thread, pendingUserInput) : setIndex(page.index + 1)
      }
    />
  )
  const dismissal = dismissible && (
    <Pressable
      accessibilityRole="button"
      disabled={busy}
      onPress={() => void dismissUserInput(thread, pendingUserInput)}
      // The button lies out of the way of a finger that goes on to the next question.
      className="mt-3 -mb-1 min-h-11 items-center justify-center self-center px-6 active:opacity-70"
    >
      <AppText className="font-orvel-medium text-sm text-foreground-muted">不回答并关闭</AppText>
    </Pressable>
  )
  const isLow = maxHeight < LOWEST_CARD_WITH_HEADER
  const isReadWhileTyping = keyboardHeight > 0 && maxHeight < LOWEST_CARD_WITH_TITLE
  const isLowest = maxHeight < LOWEST_CARD_WITH_BUTTONS
  const isBeside = isOnItsSide && width >= LEAST_WIDTH_FOR_TWO_COLUMNS
  const shown = { thread, pendingUserInput, question: page.question, draft: drafts[page.question.id], busy }
  return (
    <RequestView
      className={joinClasses(
        "shrink gap-3 overflow-hidden rounded-[22px] border border-border bg-card p-4",
        isBeside && "flex-row"
      )}
      style={{ maxHeight }}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      {!isLow && header}
      {/* A new question begins at its top. */}
      <ScrollView
        key={page.question.id}
        className={isBeside ? "flex-1" : "shrink grow-0"}
        contentContainerClassName="gap-3"
        keyboardShouldPersistTaps="handled"
        nestedScrollEnabled
        persistentScrollbar
        overScrollMode="never"
      >
        {isLow && !isReadWhileTyping && header}
        <Question {...shown} />
        {isLowest && buttons}
        {isLow && !isReadWhileTyping && dismissal}
      </ScrollView>
      {/* Does not scroll with the choices: however many there are, the user sees that own words are an answer, too. */}
      <View className={joinClasses("gap-3", isBeside && "flex-1")}>
        {page.question.allowCustomAnswer !== false && (
          <OwnAnswer key={`answer ${page.question.id}`} {...shown} />
        )}
        {!isLowest && buttons}
      </View>
      {!isLow && dismissal}
    </RequestView>
  )
}

/** Asks the user the agent's questions, one at a time. Mount a new one for another request. */
export function PendingUserInputCard(
  props: PendingUserInputCardProps & Toggle & { readonly isCollapsed: boolean }
) {
  const { isCollapsed, pendingUserInput, thread } = props
  const [index, setIndex] = useKeptState(
    questionPageName(thread, pendingUserInput.requestId),
    Predicate.isNumber,
    0
  )
  return isCollapsed ? (
    <CollapsedCard {...props} />
  ) : (
    <ExpandedCard {...props} index={index} setIndex={setIndex} />
  )
}
