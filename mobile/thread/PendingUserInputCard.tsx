import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import { useState } from "react"
import { Pressable, ScrollView, View } from "react-native"
import type { PendingQuestion, PendingUserInput } from "../feed/pendingRequests"
import {
  isPendingUserInputOptionSelected,
  type PendingUserInputAnswer,
  type PendingUserInputDraft,
  questionOptionValue
} from "../feed/questionAnswerDrafts"
import {
  QuestionActionArea,
  QuestionCustomInput,
  QuestionHeaderLabel,
  QuestionOptions,
  questionPrimaryLabel,
  QuestionProgressText
} from "../markdown/cards/questions/QuestionCardKit"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { ControlPill } from "../theme/views/ControlPill"
import {
  firstPendingUserInputPage,
  resolvePendingUserInputPage,
  resolvePendingUserInputTitle
} from "./pendingUserInputPage"

export interface PendingUserInputCardProps {
  readonly pendingUserInput: PendingUserInput
  readonly maxHeight: number
  readonly collapsed: boolean
  readonly onToggleCollapsed: () => void
  readonly onStopThread: () => void
  /** By the id of the question. */
  readonly drafts: Readonly<Record<string, PendingUserInputDraft>>
  /** Null until every question has one. */
  readonly answers: Readonly<Record<string, PendingUserInputAnswer>> | null
  readonly respondingUserInputId: ApprovalRequestId | null
  readonly onSelectOption: (requestId: ApprovalRequestId, question: PendingQuestion, value: string) => void
  readonly onChangeCustomAnswer: (
    requestId: ApprovalRequestId,
    question: PendingQuestion,
    text: string
  ) => void
  readonly onSubmit: () => void
  readonly onDismiss: () => void
}

function CollapsedCard(props: PendingUserInputCardProps) {
  const { onStopThread, onToggleCollapsed, pendingUserInput } = props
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
      <ControlPill variant="danger" icon="stop.fill" accessibilityLabel="停止" onPress={onStopThread} />
    </View>
  )
}

function Question({
  busy,
  question,
  ...props
}: PendingUserInputCardProps & { readonly busy: boolean; readonly question: PendingQuestion }) {
  const { drafts, onChangeCustomAnswer, onSelectOption, pendingUserInput } = props
  const draft = drafts[question.id]
  return (
    <View className="gap-3">
      <View>
        <QuestionHeaderLabel>{question.header}</QuestionHeaderLabel>
        <AppText className="mt-0.5 text-base">{question.question}</AppText>
      </View>
      {question.options.length > 0 && (
        <QuestionOptions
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
              onPress: () => onSelectOption(pendingUserInput.requestId, question, value)
            }
          })}
        />
      )}
      {question.allowCustomAnswer !== false && (
        <QuestionCustomInput
          value={draft?.customAnswer ?? ""}
          editable={!busy}
          onChangeText={(text) => onChangeCustomAnswer(pendingUserInput.requestId, question, text)}
        />
      )}
    </View>
  )
}

/** In a lower card the header and the buttons would leave no room for the question between them. */
const LOWEST_CARD_WITH_FIXED_PARTS = 340

interface Paging {
  readonly index: number
  readonly setIndex: (index: number) => void
}

function ExpandedCard({ index, setIndex, ...props }: PendingUserInputCardProps & Paging) {
  const { answers, drafts, maxHeight, onDismiss, onSubmit, onToggleCollapsed, pendingUserInput } = props
  const { dismissible, questions, reason, requestId } = pendingUserInput
  const page = resolvePendingUserInputPage(questions, index, drafts)
  if (page === null) return null
  const busy = props.respondingUserInputId === requestId
  const isUnanswered = page.isLast ? answers === null : !page.currentAnswered
  const header = (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="收起用户输入"
      onPress={onToggleCollapsed}
      className="min-h-11 flex-row items-center gap-3 active:opacity-70"
    >
      <View className="min-w-0 flex-1">
        <View className="flex-row gap-3">
          <QuestionHeaderLabel>这轮在等你定</QuestionHeaderLabel>
          {page.total > 1 && <QuestionProgressText index={page.index + 1} total={page.total} />}
        </View>
        <AppText className="mt-0.5 font-orvel-bold text-lg">{resolvePendingUserInputTitle(reason)}</AppText>
      </View>
      <View className="h-9 w-9 items-center justify-center rounded-full bg-subtle">
        <SymbolView name="chevron.down" size={16} tintColorClassName="accent-icon-muted" />
      </View>
    </Pressable>
  )
  const actions = (
    <View className="gap-3">
      <QuestionActionArea
        onPrevious={page.isFirst ? undefined : () => setIndex(page.index - 1)}
        previousDisabled={busy}
        primaryBusy={busy}
        primaryDisabled={busy || isUnanswered}
        primaryLabel={questionPrimaryLabel(busy, page.isLast)}
        onPrimary={page.isLast ? onSubmit : () => setIndex(page.index + 1)}
      />
      {dismissible && (
        <Pressable
          accessibilityRole="button"
          disabled={busy}
          onPress={onDismiss}
          className="-my-1 min-h-11 items-center justify-center active:opacity-70"
        >
          <AppText className="font-orvel-medium text-sm text-foreground-muted">不回答并关闭</AppText>
        </Pressable>
      )}
    </View>
  )
  const scrollsWhole = maxHeight < LOWEST_CARD_WITH_FIXED_PARTS
  return (
    <View
      className="shrink gap-3 overflow-hidden rounded-[22px] border border-border bg-card p-4"
      style={{ maxHeight }}
    >
      {!scrollsWhole && header}
      {/* A new question begins at its top. */}
      <ScrollView
        key={page.question.id}
        className="shrink grow-0"
        contentContainerClassName="gap-3"
        keyboardShouldPersistTaps="handled"
        nestedScrollEnabled
        persistentScrollbar
        overScrollMode="never"
      >
        {scrollsWhole && header}
        <Question {...props} busy={busy} question={page.question} />
        {scrollsWhole && actions}
      </ScrollView>
      {!scrollsWhole && actions}
    </View>
  )
}

/** Asks the user the agent's questions, one at a time. Mount a new one for another request. */
export function PendingUserInputCard(props: PendingUserInputCardProps) {
  const { drafts, pendingUserInput } = props
  const [index, setIndex] = useState(() => firstPendingUserInputPage(pendingUserInput.questions, drafts))
  return props.collapsed ? (
    <CollapsedCard {...props} />
  ) : (
    <ExpandedCard {...props} index={index} setIndex={setIndex} />
  )
}
