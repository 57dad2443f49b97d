import {
  STEWARD_SHOWCASE_CATEGORIES,
  type StewardShowcaseEntry
} from "@quarnix/shared/steward-samples/stewardSample"
import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { useState } from "react"
import { ScrollView, View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { SymbolView } from "../../theme/icons/SymbolView"
import { showTopToast } from "../../theme/overlays/topToast"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { Button } from "../../theme/views/Button"
import { READING_WIDTH } from "../../theme/views/Screen"
import { StewardCardSurface } from "../cards/parts/StewardCardSurface"
import { StewardReceiptCard } from "../cards/small/StewardReceiptCard"
import { StewardText } from "../look/StewardText"
import { LawyerBubble, StewardBubble } from "../messages/StewardBubbles"
import { ThinkingPill } from "../messages/ThinkingPill"
import { thinkingText } from "../messages/thinkingText"
import { ChipRow } from "../pages/ChipRow"
import { ShowcaseCard } from "./ShowcaseCard"
import { type ShowcaseDecisions, useShowcaseDecisions } from "./useShowcaseDecisions"

type CategoryKey = (typeof STEWARD_SHOWCASE_CATEGORIES)[number]["key"]

const TOTAL = STEWARD_SAMPLES.length

const inCategory = (key: CategoryKey) =>
  STEWARD_SAMPLES.filter(({ category }) => key === "all" || category === key)

const CATEGORY_KEYS = STEWARD_SHOWCASE_CATEGORIES.map(({ key }) => key)

const categoryLabel = (key: CategoryKey) =>
  `${STEWARD_SHOWCASE_CATEGORIES.find((category) => category.key === key)!.label} ${inCategory(key).length}`

function SampleBadge({ entry }: { readonly entry: StewardShowcaseEntry }) {
  const palette = useStewardPalette()
  const place = `${STEWARD_SAMPLES.indexOf(entry) + 1}`.padStart(2, "0")
  return (
    <View className="flex-row flex-wrap items-center gap-x-2 gap-y-1">
      <View
        style={{
          paddingHorizontal: 10,
          paddingVertical: 3,
          borderRadius: VESKORA_RADIUS.pill,
          backgroundColor: palette.signalSoft
        }}
      >
        <StewardText accessibilityRole="header" size={12} weight="semibold" color="signal" tabular>
          {place} / {TOTAL} · {entry.kindLabel}
        </StewardText>
      </View>
      {/* The name by which computers send this kind of card. */}
      <StewardText size={11} color="fgMuted">
        {entry.kindKey}
      </StewardText>
    </View>
  )
}

interface SampleProps {
  readonly entry: StewardShowcaseEntry
  readonly decisions: ShowcaseDecisions
}

function Sample({ decisions, entry }: SampleProps) {
  const { assistantLead, card, kindLabel, receipt, thinking, userPrompt } = entry
  const palette = useStewardPalette()
  return (
    <View className="gap-3">
      <SampleBadge entry={entry} />
      <LawyerBubble text={userPrompt} />
      {assistantLead !== undefined && (
        <StewardBubble
          content={assistantLead}
          onBriefAction={(_, label) => showTopToast(`演示跳转：${label}`)}
        />
      )}
      {card && <ShowcaseCard card={card} kindLabel={kindLabel} decisions={decisions} />}
      {receipt && (
        <StewardReceiptCard {...receipt} busy={false} canUndo onUndo={() => showTopToast("回执撤销演示")} />
      )}
      {thinking && (
        <ThinkingPill text={thinkingText(null, thinking.seconds)}>
          <SymbolView name="stop.fill" size={13} tintColor={palette.fgMuted} />
        </ThinkingPill>
      )}
    </View>
  )
}

interface StewardShowcaseViewProps {
  /** The height of the screen's header. */
  readonly topPadding: number
  readonly onClose: () => void
}

/** Every kind of card and message, each with the question that it answers. Nothing here reaches a computer. */
export function StewardShowcaseView({ onClose, topPadding }: StewardShowcaseViewProps) {
  const { bottom } = useSafeAreaInsets()
  const [shown, setShown] = useState<CategoryKey>("all")
  const decisions = useShowcaseDecisions()
  const entries = inCategory(shown)
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{
        paddingTop: topPadding,
        paddingBottom: bottom + 32,
        paddingHorizontal: 16
      }}
    >
      <View className={`${READING_WIDTH} gap-7`}>
        <StewardCardSurface
          variant="tray"
          radius={VESKORA_RADIUS["4xl"]}
          contentStyle={{ padding: 16, gap: 10 }}
        >
          <StewardText accessibilityRole="header" size={16} weight="semibold">
            全卡图鉴 · {entries.length} / {TOTAL} 类
          </StewardText>
          <StewardText size={13} color="fgSecondary">
            每张均配真实律师提问，可现场点选/确认，不影响电脑端真实数据
          </StewardText>
          <View className="flex-row gap-2">
            {decisions.isTouched && <Button look="quiet" label="复位" onPress={decisions.reset} />}
            <Button look="quiet" label="退出图鉴" onPress={onClose} />
          </View>
          <ChipRow
            label="卡片类别"
            values={CATEGORY_KEYS}
            labelOf={categoryLabel}
            selected={shown}
            margin={16}
            onSelect={setShown}
          />
        </StewardCardSurface>
        {entries.map((entry) => (
          <Sample key={entry.id} entry={entry} decisions={decisions} />
        ))}
      </View>
    </ScrollView>
  )
}
