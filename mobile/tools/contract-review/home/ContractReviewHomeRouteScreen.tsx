import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { Pressable, View } from "react-native"
import { missingUntilBack } from "../../../connection/away"
import { useReachability } from "../../../connection/computers/reachability"
import { useServerConfigs } from "../../../connection/environmentServers"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"
import { useRouteText } from "../../../theme/navigation/useRouteText"
import { AppText } from "../../../theme/text/AppText"
import { AfterAMoment } from "../../../theme/views/AfterAMoment"
import { Button } from "../../../theme/views/Button"
import { Waiting } from "../../../theme/views/EmptyState"
import { ListNote } from "../../../theme/views/ListNote"
import { RowGroup } from "../../../theme/views/rows/RowGroup"
import { Screen } from "../../../theme/views/Screen"
import { SectionLabel } from "../../../theme/views/SectionLabel"
import { usePullToRefresh } from "../../../theme/views/usePullToRefresh"
import { computersForWork, computerToGoOn, isUsable, useWhyNoComputer } from "../../computers/toolComputers"
import { useCaseName } from "../../computers/useCasesOf"
import { deletePages, keepCaseOfPages, useCaseOfPages } from "../../pages/keptPages"
import { LeftPages } from "../../pages/LeftPages"
import { ComputerWorkCard, ComputerWorkSheet } from "../../widgets/ComputerWork"
import { Obstacle } from "../../widgets/Labels"
import { type Source, SourceSheet } from "../../widgets/SourceSheet"
import { countTrailing, percentTrailing } from "../../widgets/workSteps"
import { useMayHaveBegun } from "../service/beginReview"
import { CONTRACT_DRAFT, useContractPages } from "../service/contractPages"
import { useContractReviewList } from "../service/useContractReviewList"
import { type ContractSource, pickContract } from "./pickContract"
import { RunRow } from "./RunRow"
import { type UploadProgress, useContractUpload } from "./useContractUpload"

const CONTRACT_SOURCE_OPTIONS: ReadonlyArray<Source<ContractSource>> = [
  { kind: "camera", label: "拍照", hint: "多页连拍", symbol: "camera" },
  { kind: "library", label: "从相册选", symbol: "photo" },
  { kind: "file", label: "从文件选", hint: "Word / PDF", symbol: "doc.text" },
  { kind: "case", label: "案件里的文件", hint: "电脑上的", symbol: "folder" }
]

interface StartButtonProps {
  readonly disabled: boolean
  readonly onPress: () => void
}

function StartButton({ disabled, onPress }: StartButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "flex-row items-center gap-4 rounded-[24px] bg-primary p-5 active:opacity-80",
        disabled && "opacity-40"
      )}
    >
      <View className="min-w-0 flex-1 gap-1">
        <AppText className="font-orvel-bold text-xl text-primary-foreground">审一份合同</AppText>
        <AppText className="text-sm text-primary-foreground">拍照、选文件，或用案件里的合同</AppText>
      </View>
      <SymbolView name="plus" size={24} tintColorClassName="accent-primary-foreground" />
    </Pressable>
  )
}

interface UploadSheetProps {
  readonly progress: UploadProgress
  readonly onCancel: () => void
}

function UploadSheet({ onCancel, progress }: UploadSheetProps) {
  const { count, environmentId, fraction, index, startedAt } = progress
  const isHere = useReachability(environmentId) === "here"
  const trailing = count > 1 ? countTrailing(index + 1, count, "页") : percentTrailing(fraction)
  return (
    <ComputerWorkSheet>
      <ComputerWorkCard
        flat
        startedAt={startedAt}
        steps={[
          { label: "传到电脑", state: "active", trailing },
          { label: "交给电脑开始读", state: "pending" }
        ]}
        footnote={isHere ? "传完会自动进入下一步。" : "电脑还没连上，连上后接着传。"}
      >
        <Button label="取消" look="quiet" onPress={onCancel} />
      </ComputerWorkCard>
    </ComputerWorkSheet>
  )
}

/** Begins a review of a contract, and has the latest ones of all computers. */
export default function ContractReviewHomeRouteScreen() {
  const navigation = useNavigation()
  const { computers, hasFailed, isLoading, refresh, runs } = useContractReviewList()
  const configs = useServerConfigs()
  const pages = useContractPages()
  const mayBeUnderWay = useMayHaveBegun(pages)
  const [isChoosing, setIsChoosing] = useState(false)
  const given = useRouteText("ContractReview")
  const [comesFrom, projectId] = [given("environmentId"), given("projectId")]
  const [wantedId, setWantedId] = useState(comesFrom)
  const [isPicking, setIsPicking] = useState(false)
  // A contract that was left unfinished is for the case for which it was brought, from wherever the lawyer goes on with it.
  const left = useCaseOfPages(CONTRACT_DRAFT)
  const leftFor = useCaseName(left?.environmentId ?? null, left?.projectId ?? null)
  const { cancel, progress, send } = useContractUpload((environmentId, attachmentIds) =>
    navigation.navigate("ContractReviewCase", { environmentId, mode: "upload", attachmentIds })
  )
  const refreshControl = usePullToRefresh(refresh)

  const { active: wanted, offered } = computersForWork(computers, wantedId, comesFrom)
  const next = pages.length > 0 ? computerToGoOn(left, computers, wanted) : wanted
  // One that has yet to say what it can do would be taken for too old.
  const chosen = next?.supported === true ? next : null
  const obstacle = useWhyNoComputer(computers, "审合同")

  /** A contract that was brought for no case yet is for the one from which the lawyer goes on with it. */
  const keepCase = () => {
    if (pages.length > 0 && left !== null) return
    const isOfCase = comesFrom !== null && projectId !== null
    keepCaseOfPages(CONTRACT_DRAFT, isOfCase ? { environmentId: comesFrom, projectId } : null)
  }
  const goOn = () => {
    if (chosen === null) return
    keepCase()
    void send(chosen.environmentId)
  }
  const pick = async (kind: ContractSource) => {
    if (chosen === null || isPicking) return
    const { environmentId } = chosen
    if (kind === "case") {
      return navigation.navigate("ContractReviewCase", {
        environmentId,
        mode: "case_file",
        attachmentIds: []
      })
    }
    keepCase()
    setIsPicking(true)
    const isWhole = await pickContract(kind, configs.get(environmentId)?.environment.capabilities ?? null)
    setIsPicking(false)
    if (isWhole) await send(environmentId)
  }
  const document = pages.find(({ type }) => type === "file")
  const away = computers.filter((computer) => !computer.isOld && !isUsable(computer))
  const awayText =
    away.length > 0
      ? missingUntilBack(
          away.map(({ label }) => label),
          "审查"
        )
      : null
  const emptyText = hasFailed ? "没拉到最近审查，下拉再试一次" : (awayText ?? "还没有审查过合同")
  return (
    <Screen title="合同审查" refreshControl={refreshControl}>
      {pages.length > 0 && !isPicking ? (
        <LeftPages
          title={
            mayBeUnderWay
              ? "有一份合同可能已经在审了"
              : `${leftFor === null ? "有一份" : `给「${leftFor}」的`}合同还没开始审`
          }
          detail={
            document ? `${document.name} 还在手机上，不用重选` : `${pages.length} 页都留在手机上，不用重拍`
          }
          what={document ? ` ${document.name}` : `这 ${pages.length} 页`}
          disabled={chosen === null || progress !== null}
          isOwnAwaited={chosen === null && wanted !== null}
          onDelete={() => deletePages(CONTRACT_DRAFT, pages, { releaseRemoteUploads: !mayBeUnderWay })}
          onPhotograph={document === undefined ? () => void pick("camera") : undefined}
          onGoOn={goOn}
        />
      ) : (
        <StartButton disabled={chosen === null} onPress={() => setIsChoosing(true)} />
      )}
      {obstacle !== null && <Obstacle text={obstacle} />}
      {(runs.length > 0 || obstacle === null) && (
        <View className="gap-2 pt-2">
          <SectionLabel
            title="最近审查"
            {...(awayText === null && offered.length > 1 && { note: "所有电脑" })}
          />
          <RowGroup>
            {runs.map((run) => (
              <RunRow
                key={`${run.environmentId}:${run.runId}`}
                run={run}
                onPress={() =>
                  navigation.navigate("ContractReviewRun", {
                    environmentId: run.environmentId,
                    runId: run.runId
                  })
                }
              />
            ))}
            {runs.length === 0 && (isLoading ? <Waiting /> : <ListNote text={emptyText} />)}
          </RowGroup>
          {runs.length > 0 && awayText !== null && (
            <AfterAMoment>
              <AppText className="px-2 text-sm text-foreground-muted">{awayText}</AppText>
            </AfterAMoment>
          )}
        </View>
      )}
      <SourceSheet
        visible={isChoosing}
        title="选一份合同"
        sources={CONTRACT_SOURCE_OPTIONS}
        computers={offered}
        chosen={chosen}
        work="审"
        onChoose={({ environmentId }) => setWantedId(environmentId)}
        onPick={(kind) => void pick(kind)}
        onClose={() => setIsChoosing(false)}
      />
      {progress !== null && <UploadSheet progress={progress} onCancel={cancel} />}
    </Screen>
  )
}
