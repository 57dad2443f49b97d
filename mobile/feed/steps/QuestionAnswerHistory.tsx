import type { UserInputAttachmentAnswerPayload } from "@quarnix/contracts/orchestration/turnInputs"
import { entryOf } from "@quarnix/shared/entryOf"
import { View } from "react-native"
import { QuestionAnsweredRecord } from "../../markdown/cards/questions/QuestionAnsweredRecord"
import { MessageAttachments } from "../replies/attachments/MessageAttachments"
import { getQuestionAnswerText } from "../worklog/questionAnswers"

interface QuestionAnswerHistoryProps {
  readonly answer: UserInputAttachmentAnswerPayload
}

/** The questions of a request, and what the user answered. */
export function QuestionAnswerHistory({ answer }: QuestionAnswerHistoryProps) {
  const { answers, attachmentsByQuestionId, questionTextById = {} } = answer
  const ids = new Set([questionTextById, answers, attachmentsByQuestionId].flatMap(Object.keys))
  const rows = [...ids].map((id) => ({
    key: id,
    question: entryOf(questionTextById, id) ?? "",
    answer: getQuestionAnswerText(entryOf(answers, id)),
    content: (
      <View className="ml-[32%] items-start gap-1.5">
        <MessageAttachments attachments={entryOf(attachmentsByQuestionId, id) ?? []} />
      </View>
    )
  }))
  return <QuestionAnsweredRecord rows={rows} />
}
