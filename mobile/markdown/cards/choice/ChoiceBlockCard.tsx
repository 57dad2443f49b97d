import {
  type ChoiceAnswer,
  choiceRecordText,
  formatChoiceReply,
  parseChoiceReplyText
} from "../../blocks/choice/choiceAnswers"
import type { CardProps } from "../cardProps"
import { useBlockName, useChoiceFollowUp, useRichBlockHost } from "../host/richBlockHost"
import { QuestionAnsweredRecord } from "../questions/QuestionAnsweredRecord"
import { useChoiceDockRegistration } from "./ChoiceDock"
import { ChoiceEditingCard } from "./ChoiceEditingCard"
import { LockedChoiceList } from "./LockedChoiceList"

/**
 * Questions to the user, open until another message follows. If that message could not be sent and came back to the composer,
 * they are open again.
 */
export function ChoiceBlockCard({ block, context }: CardProps<"choice">) {
  const { messageId, streaming } = context
  const name = useBlockName(context)
  const host = useRichBlockHost()
  const followUp = useChoiceFollowUp(messageId)
  const canAnswer = host !== null && host.canSendText

  const answer = async (answers: ReadonlyArray<ChoiceAnswer>) => {
    const sent = await host?.sendText(formatChoiceReply(answers))
    return sent !== null && sent !== undefined
  }
  const isDocked = useChoiceDockRegistration({
    active: followUp === null && canAnswer && !streaming,
    entry: { key: name, messageId, block, onAnswer: answer }
  })

  const answers = followUp === null ? null : parseChoiceReplyText(block, followUp)
  if (answers !== null) {
    return (
      <QuestionAnsweredRecord
        rows={answers.map(({ labels, questionTitle }, index) => ({
          key: String(index),
          question: questionTitle,
          answer: choiceRecordText(block.questions[index]!, labels)
        }))}
      />
    )
  }
  if (followUp !== null) return <LockedChoiceList block={block} subtitle="未作答 · 对话已继续" />
  if (!canAnswer) return <LockedChoiceList block={block} subtitle="未作答" />
  if (isDocked) return <LockedChoiceList block={block} subtitle="在下面回答" />
  return <ChoiceEditingCard name={name} block={block} interactive={!streaming} onSubmit={answer} />
}
