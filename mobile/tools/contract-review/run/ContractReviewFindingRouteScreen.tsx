import type { VeskoraReviewFinding } from "@quarnix/contracts/product/reviewMethods"
import { useState } from "react"
import { View } from "react-native"
import { useIsUnderWay } from "../../../connection/underWay"
import { keptName } from "../../../kept/keptStore"
import { useKeptState } from "../../../kept/useKeptState"
import { TONE_TEXT_CLASS } from "../../../markdown/cards/tones"
import { joinClasses } from "../../../theme/joinClasses"
import { useGoBackWhenDone } from "../../../theme/navigation/useGoBack"
import { useRouteText } from "../../../theme/navigation/useRouteText"
import { showTopToast } from "../../../theme/overlays/topToast"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { Card } from "../../../theme/views/Card"
import { ROW_LINE, RowGroup } from "../../../theme/views/rows/RowGroup"
import { Screen } from "../../../theme/views/Screen"
import { SectionLabel } from "../../../theme/views/SectionLabel"
import { BottomBar } from "../../widgets/BottomBar"
import { findingLocation } from "../rules/reviewTexts"
import { normalizeDecision } from "../rules/reviewValues"
import { decisionName, useContractReviewRun } from "../service/useContractReviewRun"
import { NothingToShow } from "./NothingToShow"
import { RewriteSheet } from "./RewriteSheet"
import { RiskBadge } from "./RiskBadge"

const DECISIONS = { pending: null, adopted: "· 已采纳", rejected: "· 已驳回" } as const

interface TextCardProps {
  readonly title: string
  readonly text: string | null
  readonly isQuoted?: boolean
}

function TextCard({ isQuoted = false, text, title }: TextCardProps) {
  return (
    !!text && (
      <View className="gap-2">
        <SectionLabel title={title} />
        <Card className="p-4">
          <AppText
            selectable
            className={joinClasses("text-base leading-relaxed", isQuoted && "text-foreground-secondary")}
          >
            {text}
          </AppText>
        </Card>
      </View>
    )
  )
}

function LegalBasis({ legalBasis }: Pick<VeskoraReviewFinding, "legalBasis">) {
  return (
    <RowGroup title="法律依据">
      {legalBasis.map(({ text, verified }) => (
        <View key={text} className={`gap-0.5 px-4 py-3 ${ROW_LINE}`}>
          <AppText selectable className="text-base">
            {text}
          </AppText>
          <AppText className={joinClasses("text-xs", TONE_TEXT_CLASS[verified ? "green" : "amber"])}>
            {verified ? "✓ 已核验" : "依据待核"}
          </AppText>
        </View>
      ))}
    </RowGroup>
  )
}

function Finding({ finding }: { readonly finding: VeskoraReviewFinding }) {
  const { decisionNote, explain, legalBasis, originalContent, riskLevel, suggestedContent, title } = finding
  const decision = normalizeDecision(finding.decision)
  return (
    <View className="gap-5">
      <View className="gap-2 px-2">
        <View className="flex-row items-center gap-2">
          <RiskBadge level={riskLevel} />
          <AppText className="min-w-0 shrink text-sm text-foreground-muted">
            {[findingLocation(finding), DECISIONS[decision]].filter(Boolean).join(" ")}
          </AppText>
        </View>
        <AppText
          selectable
          accessibilityRole="header"
          textBreakStrategy="balanced"
          className="font-orvel-bold text-2xl web:text-balance"
        >
          {title}
        </AppText>
        {explain !== "" && (
          <AppText selectable className="text-base leading-relaxed text-foreground-secondary">
            {explain}
          </AppText>
        )}
      </View>
      <TextCard title="合同原文" text={originalContent} isQuoted />
      <TextCard title="建议改为" text={suggestedContent} />
      <TextCard title="你的改写" text={decision === "adopted" ? decisionNote : null} />
      {legalBasis.length > 0 && <LegalBasis legalBasis={legalBasis} />}
    </View>
  )
}

const isText = (value: unknown): value is string => typeof value === "string"

/** One risk in full, to be adopted, rewritten or rejected. */
export default function ContractReviewFindingRouteScreen() {
  const given = useRouteText("ContractReviewFinding")
  const goBack = useGoBackWhenDone("tools")
  const [environmentId, runId, findingId] = [
    given("environmentId") ?? "none",
    given("runId") ?? "",
    given("findingId") ?? ""
  ]
  const { decide, detail, error, refresh } = useContractReviewRun(environmentId, runId)
  const isSaving = useIsUnderWay(decisionName(findingId))
  const [isRewriting, setIsRewriting] = useState(false)
  const finding = detail?.findings.find((each) => each.findingId === findingId)
  const [written, setWritten, forgetWritten] = useKeptState(
    keptName(environmentId, "rewriting", runId, findingId),
    isText,
    finding?.decisionNote ?? finding?.suggestedContent ?? ""
  )
  if (detail === null || finding === undefined) {
    const reason = detail === null ? error : "找不到这个风险点"
    return <NothingToShow title="风险点" reason={reason} onAction={() => void refresh()} />
  }
  const save = async (decision: "adopted" | "rejected", rewrittenText: string | null = null) => {
    if (!(await decide({ findingId, decision, rewrittenText }))) return
    setIsRewriting(false)
    if (rewrittenText !== null) forgetWritten()
    const adopted = rewrittenText === null ? "已采纳" : "已按你的改写采纳"
    showTopToast(decision === "rejected" ? "已驳回" : adopted)
    goBack()
  }
  return (
    <Screen
      title={`风险点 ${detail.findings.indexOf(finding) + 1} / ${detail.findings.length}`}
      foot={
        <BottomBar>
          <Button
            label="驳回"
            look="quiet"
            disabled={isSaving}
            className="min-h-12 flex-1 px-2"
            onPress={() => void save("rejected")}
          />
          <Button
            label="改写后采纳"
            look="quiet"
            disabled={isSaving}
            className="min-h-12 flex-[1.3] px-2"
            onPress={() => setIsRewriting(true)}
          />
          <Button
            label="采纳"
            disabled={isSaving}
            className="min-h-12 flex-1 px-2"
            onPress={() => void save("adopted")}
          />
        </BottomBar>
      }
    >
      <Finding finding={finding} />
      {isRewriting && (
        <RewriteSheet
          text={written}
          onChange={setWritten}
          isSaving={isSaving}
          onClose={() => setIsRewriting(false)}
          onSave={(text) => void save("adopted", text)}
        />
      )}
    </Screen>
  )
}
