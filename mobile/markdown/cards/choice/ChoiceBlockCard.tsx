import {
  type ChoiceAnswer,
  formatChoiceReply,
  parseChoiceReplyText,
  summarizeChoiceLabels
} from "../../blocks/choice/choiceAnswers"
import type { CardProps } from "../cardProps"
import {
  useBlockName,
  useChoiceFollowUp,
  useRememberedChoiceAnswer,
  useRichBlockHost
} from "../host/richBlockHost"
import { QuestionAnsweredRecord } from "../questions/QuestionAnsweredRecord"
import { useChoiceDockRegistration } from "./ChoiceDock"
import { ChoiceEditingCard } from "./ChoiceEditingCard"
import { LockedChoiceList } from "./LockedChoiceList"

/** Questions to the user, until their answers or another message follow. */
export function ChoiceBlockCard({ block, context }: CardProps<"choice">) {
  const { messageId, streaming } = context
  const name = useBlockName(context)
  const host = useRichBlockHost()
  const followUp = useChoiceFollowUp(messageId)
  const remembered = useRememberedChoiceAnswer(context)
  const canAnswer = host !== null && host.canSendText
  const isAnswered = remembered.answers !== null || followUp !== null

  const answer = async (answers: ReadonlyArray<ChoiceAnswer>) => {
    const sent = await host?.sendText(formatChoiceReply(answers))
    if (sent === null || sent === undefined) return false
    remembered.remember(answers)
    return true
  }
  const isDocked = useChoiceDockRegistration({
    active: !isAnswered && canAnswer && !streaming,
    entry: { key: name, block, onAnswer: answer }
  })

  const answers = remembered.answers ?? (followUp === null ? null : parseChoiceReplyText(block, followUp))
  if (answers !== null) {
    return (
      <QuestionAnsweredRecord
        rows={answers.map(({ labels, questionTitle }, index) => ({
          key: String(index),
          question: questionTitle,
          answer: summarizeChoiceLabels(labels)
        }))}
      />
    )
  }
  if (isAnswered) return <LockedChoiceList block={block} subtitle="未作答 · 对话已继续" />
  if (!canAnswer) return <LockedChoiceList block={block} subtitle="未作答" />
  if (isDocked) return <LockedChoiceList block={block} subtitle="在下面回答" />
  return <ChoiceEditingCard name={name} block={block} interactive={!streaming} onSubmit={answer} />
}
