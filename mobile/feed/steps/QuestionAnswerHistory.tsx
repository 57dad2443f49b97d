import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  UserInputAttachmentAnswerPayload,
  UserInputAttachments
} from "@quarnix/contracts/orchestration/turnInputs"
import { use } from "react"
import { Pressable, View } from "react-native"
import { useAssetUrlState } from "../../connection/assets/assetUrls"
import { QuestionAnsweredRecord } from "../../markdown/cards/questions/QuestionAnsweredRecord"
import { MarkdownFilesContext } from "../../markdown/media/markdownFiles"
import { Picture } from "../../markdown/media/Picture"
import { AppText } from "../../theme/text/AppText"
import { getQuestionAnswerText } from "../worklog/questionAnswers"
import { tryOpenExternalUrl } from "../../markdown/sites/externalLinks"

type Attachment = UserInputAttachments[string][number]

interface AnswerFileProps {
  readonly environmentId: EnvironmentId
  readonly file: Attachment
}

function AnswerFile({ environmentId, file: { id, name, type } }: AnswerFileProps) {
  const state = useAssetUrlState(environmentId, { _tag: "attachment", attachmentId: id })
  const url = state._tag === "Success" ? state.url : null
  return (
    <Pressable
      accessibilityRole="link"
      accessibilityLabel={name}
      disabled={url === null}
      onPress={() => url !== null && void tryOpenExternalUrl(url, "file-preview")}
      className="min-h-11 justify-center gap-1 active:opacity-70"
    >
      {type === "image" && url !== null && (
        <View className="h-24 w-40">
          <Picture uri={url} isVisible onLoad={() => undefined} onError={() => undefined} />
        </View>
      )}
      <AppText numberOfLines={1} className="text-sm underline">
        {name}
      </AppText>
    </Pressable>
  )
}

interface QuestionAnswerHistoryProps {
  readonly answer: UserInputAttachmentAnswerPayload
}

/** What was asked, and what the user decided. */
export function QuestionAnswerHistory({ answer }: QuestionAnswerHistoryProps) {
  const files = use(MarkdownFilesContext)
  const { answers, attachmentsByQuestionId, questionTextById = {} } = answer
  const ids = new Set([questionTextById, answers, attachmentsByQuestionId].flatMap(Object.keys))
  const rows = [...ids].map((id) => ({
    key: id,
    question: questionTextById[id] ?? "",
    answer: getQuestionAnswerText(answers[id]),
    content: files !== null && (
      <View className="ml-[32%]">
        {(attachmentsByQuestionId[id] ?? []).map((file) => (
          <AnswerFile key={file.id} environmentId={files.environmentId} file={file} />
        ))}
      </View>
    )
  }))
  return <QuestionAnsweredRecord rows={rows} />
}
