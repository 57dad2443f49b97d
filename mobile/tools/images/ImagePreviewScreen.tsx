import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { IMAGE_PAGE_MM } from "@quarnix/shared/image-pages/pageGeometry"
import { StackActions, useIsFocused, useNavigation, usePreventRemove } from "@react-navigation/native"
import { useEffect, useState } from "react"
import { ScrollView, View } from "react-native"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { joinClasses } from "../../theme/joinClasses"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { showTopToast } from "../../theme/overlays/topToast"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { EmptyScreen } from "../../theme/views/EmptyState"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"
import { tellToolFailure } from "../computers/tellToolFailure"
import { useCaseName } from "../computers/useCasesOf"
import { formatPdfRecentTitle } from "../recentTools"
import { recordRecentToolUsage } from "../recentToolUses"
import { BottomBar } from "../widgets/BottomBar"
import { ComputerWorkCard } from "../widgets/ComputerWork"
import type { ImageBatch } from "./batch/imageBatch"
import {
  buildExportItems,
  buildExportLayout,
  buildPreviewPages,
  defaultPdfFilename,
  type ExportProgress,
  exportWorkSteps,
  nextStepBlocker,
  readyMaterials,
  supportsImageProgress
} from "./imageMaterials"
import { useExportProgress } from "./imageProcessing"
import { useBatchState } from "./openBatches"
import { Paper } from "./Paper"
import { useImageBatch } from "./useImageBatch"

const MARGIN = 16
const MOST_DOTS = 12
/** Long enough to read the name of a file. */
const TOLD_MS = 4000

interface PagesProps {
  readonly batch: ImageBatch
  readonly page: number
  readonly onPage: (page: number) => void
}

function Pages({ batch, onPage, page }: PagesProps) {
  const { materials, settings } = useBatchState(batch)
  const [area, setArea] = useState({ width: 0, height: 0 })
  const pages = buildPreviewPages(materials, settings)
  return (
    <ScrollView
      horizontal
      pagingEnabled
      testID="pages"
      // Focusable, because without the focus no key would turn the pages.
      tabIndex={0}
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={32}
      onLayout={({ nativeEvent: { layout } }) => setArea({ width: layout.width, height: layout.height })}
      onScroll={({ nativeEvent: { contentOffset } }) =>
        onPage(Math.round(contentOffset.x / Math.max(1, area.width)))
      }
      className="flex-1"
    >
      {area.width > 0 &&
        pages.map((each, index) => {
          const paper = IMAGE_PAGE_MM[each.orientation]
          const scale = Math.min(
            (area.width - 2 * MARGIN) / paper.width,
            (area.height - 2 * MARGIN) / paper.height
          )
          return (
            <View key={each.items[0]!.id} style={area} className="items-center justify-center">
              {/* Photographs are large: only those close by are in memory. */}
              {Math.abs(index - page) <= 1 && (
                <Paper page={each} pageNumber={index + 1} settings={settings} scale={scale} />
              )}
            </View>
          )
        })}
    </ScrollView>
  )
}

function Dots({ count, page }: { readonly count: number; readonly page: number }) {
  return (
    <View className="flex-row justify-center gap-1.5">
      {Array.from({ length: count }, (_, index) => (
        <View
          key={index}
          className={joinClasses(
            "h-1.5 rounded-full",
            index === page ? "w-4 bg-foreground" : "w-1.5 bg-foreground-muted/40"
          )}
        />
      ))}
    </View>
  )
}

function Exporting({ progress }: { readonly progress: ExportProgress | null }) {
  const [startedAt] = useState(Date.now)
  return (
    <ComputerWorkCard
      flat
      startedAt={startedAt}
      steps={exportWorkSteps(progress)}
      footnote="生成期间请别离开这一页。"
    />
  )
}

/** Every page as the computer will make it. */
export default function ImagePreviewScreen() {
  const navigation = useNavigation()
  const goBack = useGoBack()
  const environmentId = EnvironmentId.make(useRouteText("ImageProcessingPreview")("environmentId") ?? "none")
  const batch = useImageBatch("ImageProcessingPreview")
  const { draftKey } = batch
  const { exporting, materials, projectId, result, settings } = useBatchState(batch)
  const isUnanswered = useAtomValue(
    composerDraftsAtom,
    (drafts) => drafts[draftKey]?.imageBatch?.asked !== undefined
  )
  const isSeen = useIsFocused()
  // Also when the lawyer comes back to this screen: images that have not changed get no second PDF, and none is made before it
  // is known what has become of the first.
  const isMade = result !== null
  useEffect(() => {
    if (!isSeen || exporting) return
    if (isMade)
      navigation.dispatch(StackActions.replace("ImageProcessingDone", { batch: draftKey, environmentId }))
    else if (isUnanswered)
      navigation.dispatch(StackActions.popTo("ImageProcessing", { batch: draftKey }, { merge: true }))
  }, [navigation, draftKey, environmentId, exporting, isMade, isSeen, isUnanswered])
  const caseName = useCaseName(environmentId, projectId)
  const [swipedTo, setSwipedTo] = useState(0)
  const [barHeight, setBarHeight] = useState<number>()
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  const progress = useExportProgress(
    environmentId,
    exporting && isSeen && supportsImageProgress(capabilities)
  )
  const isOnline = useTabEnvironments().environments.some(
    (each) => each.environmentId === environmentId && each.connectionState === "connected"
  )
  // The screen can be left when the computer is gone, which may never answer. It does not hold back a lawyer who is elsewhere.
  usePreventRemove(exporting && isOnline && isSeen, () => undefined)

  const pages = buildPreviewPages(materials, settings)
  const page = Math.max(0, Math.min(swipedTo, pages.length - 1))
  // These images may also be on another screen, where some were added that are still on their way.
  const blocker = nextStepBlocker(materials, projectId !== null, isOnline)
  const isCut = pages[page]?.items.some(({ unsafe }) => unsafe) === true

  const generate = async () => {
    const first = readyMaterials(materials)[0]
    if (batch.get().exporting || projectId === null || first === undefined) return
    const made = await batch
      .exportPdf(environmentId, {
        projectId,
        items: buildExportItems(materials, settings),
        layout: buildExportLayout(settings),
        filename: defaultPdfFilename(settings.header, first.name)
      })
      .catch((error: unknown) => {
        tellToolFailure("没能生成 PDF", error)
        return null
      })
    if (made === null) return
    if (batch.ended.aborted) showTopToast(`已生成「${made.filename}」，在案件的产出里`, TOLD_MS)
    void recordRecentToolUsage({
      tool: "image",
      title: formatPdfRecentTitle(made.pageCount),
      detail: null,
      projectTitle: caseName,
      at: new Date().toISOString()
    })
  }
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title="排版预览"
        subtitle={pages.length > 0 ? `第 ${page + 1} 页 / 共 ${pages.length} 页` : undefined}
        onBack={goBack}
      />
      {pages.length === 0 ? (
        <EmptyScreen title={(materials.length > 0 && blocker) || "没有可排版的图片，回去添加。"} />
      ) : (
        <View
          pointerEvents={exporting ? "none" : "auto"}
          className={joinClasses("min-h-0 flex-1 gap-2 pb-3", exporting && "opacity-50")}
        >
          <Pages batch={batch} page={page} onPage={setSwipedTo} />
          {pages.length <= MOST_DOTS && <Dots count={pages.length} page={page} />}
          <AppText className="text-center text-sm text-foreground-muted">
            {isCut ? "有分页切在消息中间，可到电脑上调整" : "左右滑动看每一页"}
          </AppText>
          {caseName && (
            <AppText className="px-4 text-center text-sm text-foreground-muted">{`存进「${caseName}」`}</AppText>
          )}
        </View>
      )}
      {/* While the computer is at work, the bar grows over the page, which stays where it is. */}
      <View
        className="justify-end"
        style={exporting && { height: barHeight }}
        onLayout={({ nativeEvent }) => !exporting && setBarHeight(nativeEvent.layout.height)}
      >
        {exporting ? (
          <BottomBar above={<Exporting progress={progress} />} />
        ) : (
          <BottomBar note={pages.length > 0 ? (blocker ?? undefined) : undefined}>
            <Button look="quiet" label="回去调整" onPress={goBack} className="min-h-12 flex-1" />
            <Button
              label="生成 PDF"
              disabled={blocker !== null}
              onPress={() => void generate()}
              className="min-h-12 flex-1"
            />
          </BottomBar>
        )}
      </View>
    </View>
  )
}
