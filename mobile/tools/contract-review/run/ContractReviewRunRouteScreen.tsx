import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraReviewDetail } from "@quarnix/contracts/product/reviewMethods"
import { StackActions, useNavigation } from "@react-navigation/native"
import { beginQuestion } from "../../../composer/beginQuestion"
import { onceAtATime, useIsUnderWay } from "../../../connection/underWay"
import { keptName } from "../../../kept/keptStore"
import { useKeptState } from "../../../kept/useKeptState"
import { useRouteText } from "../../../theme/navigation/useRouteText"
import { Button } from "../../../theme/views/Button"
import { EmptyScreen } from "../../../theme/views/EmptyState"
import { Screen } from "../../../theme/views/Screen"
import { tellToolFailure } from "../../computers/tellToolFailure"
import { BottomBar } from "../../widgets/BottomBar"
import { sourceTitle } from "../rules/contractFiles"
import { buildReviewAskText, runSubtitle } from "../rules/reviewTexts"
import { normalizeStatus } from "../rules/reviewValues"
import { beginReview, isToBegin, reviewAgain } from "../service/beginReview"
import { contractReviews } from "../service/contractReviews"
import { useContractReviewRun } from "../service/useContractReviewRun"
import { CompletedView } from "./CompletedView"
import { ConfirmView, firstPlan, isReviewPlan } from "./ConfirmView"
import { NothingToShow } from "./NothingToShow"
import { AnalyzingView, ReviewingView } from "./WorkingViews"

interface RunProps {
  readonly environmentId: string
  readonly detail: VeskoraReviewDetail
  readonly run: ReturnType<typeof useContractReviewRun>
}

function Confirming({ detail, environmentId, run }: RunProps) {
  const { runId } = detail
  const planName = keptName(environmentId, "review plan", runId)
  const [plan, setPlan, forgetPlan] = useKeptState(planName, isReviewPlan, firstPlan(detail))
  const name = `review confirmation ${runId}`
  const isSubmitting = useIsUnderWay(name)
  const submit = () =>
    onceAtATime(name, async () => {
      try {
        await contractReviews.confirm(EnvironmentId.make(environmentId), { runId, ...plan })
        forgetPlan()
      } catch (error) {
        tellToolFailure("没能开始审查", error)
      }
      // Also after a refusal: the review may have been started on the computer itself, or by a try that got no answer.
      await run.refresh()
    })
  return (
    <Screen
      title="确认审查方案"
      isLocked={isSubmitting}
      foot={
        <BottomBar note="在电脑上跑，约 3–5 分钟，可以先离开">
          <Button
            label={isSubmitting ? "正在交给电脑…" : "开始审查"}
            disabled={isSubmitting}
            className="min-h-12 flex-1"
            onPress={() => void submit()}
          />
        </BottomBar>
      }
    >
      <ConfirmView detail={detail} plan={plan} onChange={setPlan} />
    </Screen>
  )
}

function Completed({ detail, environmentId, run }: RunProps) {
  const navigation = useNavigation()
  const { projectId, runId, sourceName } = detail
  const ask = () =>
    beginQuestion(
      navigation,
      { kind: "computer", environmentId, ...(projectId !== null && { projectId }) },
      buildReviewAskText(detail)
    )
  return (
    <Screen
      title={sourceTitle(sourceName)}
      subtitle={runSubtitle(detail)}
      foot={
        <BottomBar>
          <Button label="问律助" look="quiet" className="min-h-12 flex-1" onPress={ask} />
          <Button
            label="生成意见书"
            className="min-h-12 flex-1"
            onPress={() => navigation.navigate("ContractReviewOpinion", { environmentId, runId })}
          />
        </BottomBar>
      }
    >
      <CompletedView
        detail={detail}
        onOpen={(findingId) =>
          navigation.navigate("ContractReviewFinding", { environmentId, runId, findingId })
        }
        onDecide={(findingId, decision) => void run.decide({ findingId, decision, rewrittenText: null })}
      />
    </Screen>
  )
}

function FailedView({ detail, environmentId, run }: RunProps) {
  const navigation = useNavigation()
  const { error, runId, sourceName } = detail
  const name = `review retry ${runId}`
  const isRetrying = useIsUnderWay(name)
  const retry = () =>
    onceAtATime(name, async () => {
      try {
        const again = reviewAgain(EnvironmentId.make(environmentId), runId)
        if (!(await isToBegin(again))) return navigation.dispatch(StackActions.popTo("ContractReview"))
        const next = await beginReview(again)
        navigation.setParams({ runId: next } as never)
        // The computer may go on with the same review instead of beginning a new one.
        if (next === runId) await run.refresh()
      } catch (failure) {
        tellToolFailure("没能重试", failure)
      }
    })
  return (
    <EmptyScreen screenTitle={sourceTitle(sourceName)} title={error || "这次审查没有成功。"}>
      <Button
        className="mt-5"
        label={isRetrying ? "正在重试…" : "重试"}
        disabled={isRetrying}
        onPress={() => void retry()}
      />
    </EmptyScreen>
  )
}

/** One review, from the first reading of the contract to the decisions on what was found. */
export default function ContractReviewRunRouteScreen() {
  const given = useRouteText("ContractReviewRun")
  const [environmentId, runId] = [given("environmentId") ?? "none", given("runId") ?? ""]
  const run = useContractReviewRun(environmentId, runId)
  const { detail, error, isHere, refresh } = run
  if (detail === null)
    return <NothingToShow title="合同审查" reason={error} onAction={() => void refresh()} />
  const props = { detail, environmentId, run }
  const title = sourceTitle(detail.sourceName)
  switch (normalizeStatus(detail.status)) {
    case "analyzing":
      return (
        <Screen title={title}>
          <AnalyzingView detail={detail} isHere={isHere} />
        </Screen>
      )
    case "awaiting_confirm":
      return <Confirming {...props} />
    case "reviewing":
      return (
        <Screen title={title} subtitle={runSubtitle(detail)}>
          <ReviewingView detail={detail} isHere={isHere} />
        </Screen>
      )
    case "completed":
      return <Completed {...props} />
    case "failed":
      return <FailedView {...props} />
  }
}
