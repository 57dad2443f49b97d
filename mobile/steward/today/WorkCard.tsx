import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { Pressable, View } from "react-native"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"
import { PageCard } from "../pages/PageCard"
import { ProgressBar } from "../pages/ProgressBar"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { doingRowView } from "../rules/rowViews"

interface WorkCardProps {
  readonly card: VeskoraAssistantCard
  readonly environmentLabel: string
  readonly onPress: () => void
}

/** The work that the computer is doing now. */
export function WorkCard({ card, environmentLabel, onPress }: WorkCardProps) {
  const { done = 0, total = 0 } = card.progress ?? {}
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="查看任务"
      onPress={onPress}
      className="active:opacity-80"
    >
      <PageCard
        variant="card"
        mark={<StewardWorkMark size={15} />}
        title={`正在 ${environmentLabel} 上办`}
        right={total > 0 ? `${done} / ${total}` : "电脑端处理中"}
      >
        <View className="gap-2 pt-1.5 pb-1">
          <StewardText size={15} weight="medium" numberOfLines={1}>
            {cleanStewardCardTitle(doingRowView(card).title)}
          </StewardText>
          {total > 0 && <ProgressBar done={done} total={total} />}
        </View>
      </PageCard>
    </Pressable>
  )
}
