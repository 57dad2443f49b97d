import { useAtomValue } from "@effect/atom-react/Hooks"
import { Pressable, View } from "react-native"
import { queuedIdsAtom, stewardReachAtom, useSaid } from "../data/stewardCells"
import { openPage } from "../desk/deskPresses"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"
import { PageCard } from "../pages/PageCard"
import { ProgressBar } from "../pages/ProgressBar"
import type { StewardPageProps } from "../pages/StewardPage"
import { assistantCardView } from "../rules/assistantCardView"
import { cleanStewardCardTitle } from "../rules/cardTitle"

/** The work that the computer is doing now. */
export function WorkCard({ desk, now }: StewardPageProps & { readonly now: number }) {
  const { environmentId } = desk
  const { label } = useAtomValue(stewardReachAtom(environmentId))
  const queuedIds = useAtomValue(queuedIdsAtom(environmentId))
  const card = useSaid(environmentId, "doing")?.find(({ id }) => !queuedIds.includes(id))
  if (card === undefined) return null
  const { done = 0, total = 0 } = card.progress ?? {}
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="查看任务"
      onPress={() => openPage(desk, "tasks")}
      className="active:opacity-80"
    >
      <PageCard
        variant="card"
        mark={<StewardWorkMark size={15} />}
        title={`正在 ${label} 上办`}
        right={total > 0 ? `${done} / ${total}` : "电脑端处理中"}
      >
        <View className="gap-2 pt-1.5 pb-1">
          <StewardText size={15} weight="medium" numberOfLines={1}>
            {cleanStewardCardTitle(assistantCardView(card, now).title)}
          </StewardText>
          {total > 0 && <ProgressBar done={done} total={total} />}
        </View>
      </PageCard>
    </Pressable>
  )
}
