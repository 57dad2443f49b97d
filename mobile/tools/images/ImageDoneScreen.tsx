import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { caseAddress } from "../../case-files/caseOfAnswer"
import { shareCaseFile } from "../../case-files/viewer/handingOver"
import { newestOrKept } from "../../case-files/viewer/newestOrKept"
import { useCaseFileDownload } from "../../case-files/viewer/useCaseFileDownload"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { formatCaseFileSize } from "../../docket/files/formatCaseFileSize"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { showAlert } from "../../platform/screen/alerts"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useScreenWork } from "../../theme/navigation/useScreenWork"
import { AppText } from "../../theme/text/AppText"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { Button } from "../../theme/views/Button"
import { Card } from "../../theme/views/Card"
import { EmptyScreen } from "../../theme/views/EmptyState"
import { Screen } from "../../theme/views/Screen"
import { useCaseName } from "../computers/useCasesOf"
import { BottomBar } from "../widgets/BottomBar"
import { DownloadRow } from "../widgets/ComputerWork"
import { FileCard } from "../widgets/FileCard"
import type { ImageExportResult } from "./batch/batchState"
import type { ImageBatch } from "./batch/imageBatch"
import { imagesOf } from "./keptImages"
import { beginNextBatch, useBatchState } from "./openBatches"
import { useImageBatch } from "./useImageBatch"

function Done({ batch, result }: { readonly batch: ImageBatch; readonly result: ImageExportResult }) {
  const navigation = useNavigation()
  const { bytes, environmentId, filename, images, pageCount, path, projectId, warnings } = result
  const missing = useAtomValue(
    composerDraftsAtom,
    (drafts) =>
      imagesOf(composerDraftOf(drafts, batch.draftKey)).filter(({ id }) => !images.includes(id)).length
  )
  const transfer = useEnvironmentServerConfig(environmentId)?.environment.capabilities.veskoraCaseFileTransfer
  const file = { environmentId, cwd: caseAddress(projectId), relativePath: path }
  const { cancel, download, fetchFile } = useCaseFileDownload({
    ...file,
    name: filename,
    size: bytes,
    chunkBytes: transfer?.chunkBytes ?? null
  })
  const { isRunning: isSharing, run } = useScreenWork()
  const title = useCaseName(environmentId, projectId) ?? "案件"

  const share = (isToBeRead: boolean) =>
    run(
      async (signal) => {
        if (transfer === undefined) throw new Error("电脑端版本较旧，请先更新电脑上的梧岚再下载。")
        const given = await newestOrKept({
          file,
          newest: fetchFile(),
          action: isToBeRead ? "open" : "share",
          madeAs: null,
          stop: cancel,
          signal
        })
        if (given !== null) await shareCaseFile(given, signal, isToBeRead)
      },
      (error) => showAlert("无法分享", userFacingErrorText(error, "下载失败，请稍后重试"))
    )
  const again = () => {
    const next = beginNextBatch(batch.get()).draftKey
    navigation.navigate("ImageProcessing", { batch: next, environmentId, projectId }, { pop: true })
  }
  return (
    <Screen
      title="图片处理"
      foot={
        <BottomBar
          above={
            download.status === "downloading" && (
              <DownloadRow fraction={download.total > 0 ? download.received / download.total : null} />
            )
          }
        >
          <Button
            look="quiet"
            label="用其他应用打开"
            disabled={isSharing}
            onPress={() => void share(true)}
            className="min-h-12 flex-1 px-2"
          />
          <Button
            label="分享"
            disabled={isSharing}
            onPress={() => void share(false)}
            className="min-h-12 flex-1 px-2"
          />
        </BottomBar>
      }
    >
      <Card className="items-center gap-2 p-6">
        <SymbolView name="checkmark.circle.fill" size={40} tintColorClassName="accent-icon" />
        <AppText accessibilityRole="header" className="font-orvel-bold text-xl">
          已生成 PDF
        </AppText>
        <AppText className="text-center text-base text-foreground-muted">
          {`${pageCount} 页 · 已存进「${title}」的产出`}
        </AppText>
      </Card>
      <FileCard name={filename} subtitle={`电脑生成 · ${formatCaseFileSize(bytes)} · 带梧岚水印`} />
      {warnings.length > 0 && (
        <View className="gap-1 rounded-2xl bg-subtle px-4 py-3">
          {warnings.map((warning) => (
            <AppText key={warning} className="text-base">
              {warning}
            </AppText>
          ))}
        </View>
      )}
      {missing > 0 && (
        <AppText className="px-2 text-base text-warning-foreground">
          {`有 ${missing} 张没能处理，不在这份 PDF 里。图片都还留着，点「再处理一组」可以接着处理。`}
        </AppText>
      )}
      <Button look="quiet" label="再处理一组" disabled={isSharing} onPress={again} />
    </Screen>
  )
}

export default function ImageDoneScreen() {
  const goBack = useGoBack()
  const batch = useImageBatch("ImageProcessingDone")
  const { result } = useBatchState(batch)
  // With an image that a cloud drive hands out only now, the batch is to become another PDF. This one stays on the screen.
  const [first] = useState(result)
  const shown = result ?? first
  return shown === null ? (
    <EmptyScreen
      screenTitle="图片处理"
      title="没有可显示的结果。"
      detail="生成过的 PDF 在案件的材料里。"
      actionLabel="返回"
      onAction={goBack}
    />
  ) : (
    <Done batch={batch} result={shown} />
  )
}
