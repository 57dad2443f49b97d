import { Pressable, View } from "react-native"
import { FilesAt } from "../../markdown/media/MarkdownFilesProvider"
import { MarkdownPicture } from "../../markdown/media/MarkdownPicture"
import { tryOpenExternalUrl } from "../../markdown/sites/externalLinks"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import type { ThreadFeedActivity } from "../entries/feedActivity"
import type { VeskoraWebResult } from "../worklog/activityMeta"
import { QuestionAnswerHistory } from "./QuestionAnswerHistory"
import { workEntryViewedImagePath } from "./workSteps"

function WebSearchResult({ engine, title, url }: VeskoraWebResult) {
  return (
    <Pressable
      accessibilityRole="link"
      accessibilityLabel={engine === undefined ? title : `${title}，来自${engine}`}
      accessibilityHint="在浏览器中打开"
      onPress={() => void tryOpenExternalUrl(url, "web-result")}
      className="min-h-11 justify-center active:opacity-65"
    >
      <AppText numberOfLines={2} className="text-sm underline">
        {title}
      </AppText>
      {engine !== undefined && (
        <AppText numberOfLines={1} className="text-xs text-foreground-muted">
          {engine}
        </AppText>
      )}
    </Pressable>
  )
}

interface WorkLogRowDetailContentProps {
  readonly row: ThreadFeedActivity
  readonly text: string | null
}

/** The details of a step: texts, pictures, answers and search results. */
export function WorkLogRowDetailContent({ row, text }: WorkLogRowDetailContentProps) {
  const { questionAnswer, veskora } = row.workEntry
  const picture = workEntryViewedImagePath(row.workEntry)
  return (
    <View className="gap-2">
      {questionAnswer && <QuestionAnswerHistory answer={questionAnswer} />}
      {picture !== null && (
        <FilesAt time={row.createdAt}>
          <MarkdownPicture href={picture} alt={null} />
        </FilesAt>
      )}
      {text !== null && (
        <AppText
          selectable
          className={joinClasses(
            "text-foreground-muted",
            // The output of programs is often aligned in columns.
            veskora === undefined ? "font-mono text-xs" : "text-sm"
          )}
        >
          {text}
        </AppText>
      )}
      {(veskora?.webResults ?? []).map((result, index) => (
        <WebSearchResult key={index} {...result} />
      ))}
    </View>
  )
}
