import type { VeskoraReviewDetail } from "@quarnix/contracts/product/reviewMethods"
import { useState } from "react"
import { View } from "react-native"
import Animated, { FadeIn } from "react-native-reanimated"
import { AppText } from "../../../theme/text/AppText"
import { Card } from "../../../theme/views/Card"
import { SectionLabel } from "../../../theme/views/SectionLabel"
import { ComputerWorkCard, ElapsedText } from "../../widgets/ComputerWork"
import { FileCard } from "../../widgets/FileCard"
import { analyzingSteps, progressFraction } from "../rules/reviewTexts"
import { FindingCard } from "./FindingCard"

interface ViewProps {
  readonly detail: VeskoraReviewDetail
  /** Whether the computer is connected. If not, the progress may be out of date. */
  readonly isHere: boolean
}

const COMES = FadeIn.duration(220)

const CUT_OFF = "连接断了，这里是断开前的进展，连上后更新。"

export function AnalyzingView({ detail, isHere }: ViewProps) {
  const { progress, projectTitle, sourceName } = detail
  const [startedAt] = useState(Date.now)
  return (
    <View className="gap-4">
      <FileCard name={sourceName} subtitle={projectTitle} />
      <ComputerWorkCard
        title="电脑正在读合同"
        steps={analyzingSteps(progress)}
        startedAt={startedAt}
        footnote={isHere ? "可以先离开，读完在合同审查首页能看到。" : CUT_OFF}
      />
    </View>
  )
}

export function ReviewingView({ detail, isHere }: ViewProps) {
  const { findings, progress } = detail
  const [startedAt] = useState(Date.now)
  const percent = Math.round(progressFraction(progress) * 100)
  return (
    <View className="gap-5">
      <View className="gap-2">
        <SectionLabel title="正在逐项审查" />
        <Card className="gap-3 p-4">
          <View
            accessibilityRole="progressbar"
            accessibilityLabel="审查进度"
            aria-valuenow={percent}
            className="h-1.5 overflow-hidden rounded-full bg-subtle-strong"
          >
            <View className="h-full rounded-full bg-primary" style={{ width: `${percent}%` }} />
          </View>
          <View className="flex-row justify-between gap-3">
            <AppText className="text-sm tabular-nums">
              {progress === null ? "电脑准备中…" : `已审 ${progress.done} / ${progress.total} 项`}
            </AppText>
            <ElapsedText startedAt={startedAt} />
          </View>
        </Card>
      </View>
      {(isHere || findings.length > 0) && (
        <View className="gap-2">
          <SectionLabel title="已发现" note="会继续增加" />
          {findings.map((finding) => (
            <Animated.View key={finding.findingId} entering={COMES}>
              <FindingCard finding={finding} />
            </Animated.View>
          ))}
          {findings.length === 0 && (
            <AppText className="px-2 text-sm text-foreground-muted">还没有发现风险点</AppText>
          )}
        </View>
      )}
      <AppText className="px-2 text-center text-sm text-foreground-muted">
        {isHere ? "可以先离开，审完在合同审查首页能看到。" : CUT_OFF}
      </AppText>
    </View>
  )
}
