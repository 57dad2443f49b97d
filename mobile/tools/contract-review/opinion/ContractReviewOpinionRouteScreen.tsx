import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect, useState } from "react"
import { useReachability } from "../../../connection/computers/reachability"
import { useRouteText } from "../../../theme/navigation/useRouteText"
import { AppText } from "../../../theme/text/AppText"
import { Button } from "../../../theme/views/Button"
import { RowGroup } from "../../../theme/views/rows/RowGroup"
import { ValueRow } from "../../../theme/views/rows/ValueRow"
import { Screen } from "../../../theme/views/Screen"
import { toolErrorText } from "../../computers/toolErrorText"
import { BottomBar } from "../../widgets/BottomBar"
import { ComputerWorkCard, DownloadRow } from "../../widgets/ComputerWork"
import { FileCard } from "../../widgets/FileCard"
import { NothingToShow } from "../run/NothingToShow"
import { contractReviews } from "../service/contractReviews"
import { createLatestAnswer } from "../service/latestAnswer"
import { useContractReviewRun } from "../service/useContractReviewRun"
import { useShareOpinion } from "./useShareOpinion"

/** Asks for the opinion once, as soon as the computer is connected. */
const useOpinion = (environmentId: EnvironmentId, runId: string) => {
  const [opinion] = useState(() =>
    createLatestAnswer(() => contractReviews.opinion(environmentId, { runId }))
  )
  const [startedAt, setStartedAt] = useState(Date.now)
  const { answer, error, isAsking } = useAtomValue(opinion.atom)
  const reachability = useReachability(environmentId)
  const isWanted = answer === null
  useEffect(() => {
    if (isWanted && reachability !== "soon") void opinion.refresh()
  }, [opinion, isWanted, reachability])
  const retry = () => {
    setStartedAt(Date.now())
    void opinion.refresh()
  }
  return { opinion: answer, error: error !== null && !isAsking ? error : null, startedAt, retry }
}

/** The opinion that comes of the lawyer's decisions, as a Word file to be passed on. */
export default function ContractReviewOpinionRouteScreen() {
  const given = useRouteText("ContractReviewOpinion")
  const environmentId = EnvironmentId.make(given("environmentId") ?? "none")
  const runId = given("runId") ?? ""
  const { error, opinion, retry, startedAt } = useOpinion(environmentId, runId)
  const notReviewed = useContractReviewRun(environmentId, runId).detail?.failedCount ?? 0
  const { fraction, isSharing, share } = useShareOpinion(environmentId)
  const title = "审查意见书"
  if (opinion === null) {
    return error !== null ? (
      <NothingToShow title={title} reason={toolErrorText(error)} actionLabel="重试" onAction={retry} />
    ) : (
      <Screen title={title}>
        <ComputerWorkCard
          steps={[{ label: "电脑生成意见书", state: "active" }]}
          startedAt={startedAt}
          footnote="生成期间可以先看别的页面。"
        />
      </Screen>
    )
  }
  const { adopted, rejected, undecided } = opinion
  return (
    <Screen
      title={title}
      foot={
        <BottomBar above={isSharing && <DownloadRow fraction={fraction} />}>
          <Button
            label="用其他应用打开"
            look="quiet"
            disabled={isSharing}
            className="min-h-12 flex-1 px-2"
            onPress={() => void share(opinion, "openFile")}
          />
          <Button
            label="分享"
            disabled={isSharing}
            className="min-h-12 flex-1 px-2"
            onPress={() => void share(opinion, "shareFile")}
          />
        </BottomBar>
      }
    >
      <FileCard name={`${opinion.title}.docx`} subtitle="电脑生成" />
      <RowGroup title="内容" className="pt-1">
        <ValueRow label="已采纳的修改意见">{`${adopted} 处`}</ValueRow>
        <ValueRow label="未裁决（列为提示）">{`${undecided} 处`}</ValueRow>
        <ValueRow label="已驳回（不写入）">{`${rejected} 处`}</ValueRow>
        {notReviewed > 0 && <ValueRow label="没审成（不在其中）">{`${notReviewed} 项`}</ValueRow>}
      </RowGroup>
      <AppText className="px-2 text-sm text-foreground-muted">
        意见书由电脑生成，和电脑上导出的是同一份。
      </AppText>
    </Screen>
  )
}
