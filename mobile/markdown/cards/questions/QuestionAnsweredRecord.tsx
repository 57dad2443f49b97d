import type { ReactNode } from "react"
import { View } from "react-native"
import { useUniwindTheme } from "../../../theme/appearance/appearance"
import { LineIcon } from "../../../theme/icons/LineIcon"
import { AppText } from "../../../theme/text/AppText"
import { RichCard } from "../RichCard"

export interface AnsweredQuestion {
  readonly key: string
  readonly question: string
  readonly answer: string
  /** Shown below the answer, such as the files that came with it. */
  readonly content?: ReactNode
}

/** What the user has decided. */
export function QuestionAnsweredRecord({ rows }: { readonly rows: ReadonlyArray<AnsweredQuestion> }) {
  const colours = useUniwindTheme()
  return (
    <RichCard accessibilityLabel="决定已记录" className="gap-2.5">
      <View className="flex-row items-center gap-1.5">
        <LineIcon name="sf_checkmark.circle" size={15} color={colours["--color-adaptive-emerald-600-400"]} />
        <AppText className="font-orvel-bold text-sm">决定已记录</AppText>
      </View>
      {rows.map(({ answer, content, key, question }) => (
        <View key={key} className="gap-1">
          <View className="flex-row gap-3">
            <AppText className="w-[32%] text-xs text-foreground-muted">{question}</AppText>
            <AppText className="min-w-0 flex-1 font-orvel-medium text-base">{answer}</AppText>
          </View>
          {content}
        </View>
      ))}
    </RichCard>
  )
}
