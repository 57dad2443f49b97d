import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { useEffect, useEffectEvent, useState } from "react"
import { Pressable, View } from "react-native"
import { useIsUnderWay } from "../../connection/underWay"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { LinkRow } from "../../theme/views/rows/LinkRow"
import { RowGroup } from "../../theme/views/rows/RowGroup"
import { Screen } from "../../theme/views/Screen"
import { SettingsSection } from "../../theme/views/SettingsSection"
import { useWhyNoComputer } from "../computers/toolComputers"
import { useCaseName } from "../computers/useCasesOf"
import { BottomBar } from "../widgets/BottomBar"
import { Obstacle } from "../widgets/Labels"
import { type Source, SourceSheet } from "../widgets/SourceSheet"
import { addImages, pickingFor } from "./addImages"
import { useActiveImageComputer, useCaseForPdf, useIsComputerRemoved } from "./imageComputers"
import { MAX_MATERIALS, nextStepBlocker } from "./imageMaterials"
import { LayoutSettings } from "./LayoutSettings"
import { takeUpLayout } from "./leftImages"
import { LeftImagesCard } from "./LeftImagesCard"
import { MaterialMenu } from "./MaterialMenu"
import { MaterialTile } from "./MaterialTile"
import { beginNextBatch, keepOpen, useBatchState } from "./openBatches"
import { useImageBatch } from "./useImageBatch"
import { useLeftImages } from "./useLeftImages"

const GAP = 8
const WIDEST_TILE = 200

function AddTile({
  disabled,
  onPress,
  width
}: {
  readonly width: number
  readonly disabled: boolean
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="添加素材"
      disabled={disabled}
      onPress={onPress}
      style={{ width, height: Math.round((width * 4) / 3) }}
      className={joinClasses(
        "items-center justify-center gap-1 rounded-2xl border border-dashed border-border bg-card active:bg-subtle",
        disabled && "opacity-45"
      )}
    >
      <SymbolView name="plus" size={24} tintColorClassName="accent-icon" />
      <AppText className="text-sm text-foreground-muted">添加</AppText>
    </Pressable>
  )
}

type ImageSource = "camera" | "library" | "case"

const SOURCES: ReadonlyArray<Source<ImageSource>> = [
  { kind: "camera", label: "拍照", hint: "多页连拍", symbol: "camera" },
  { kind: "library", label: "从相册选", hint: "截图、照片", symbol: "photo" },
  { kind: "case", label: "案件里的图片", hint: "电脑上的", symbol: "folder" }
]

export default function ImageProcessingScreen() {
  const navigation = useNavigation()
  const batch = useImageBatch("ImageProcessing")
  const { caseOn, draftKey, materials, projectId, settings } = useBatchState(batch)
  const { active, computers, offered } = useActiveImageComputer(batch)
  const selected = useCaseForPdf(batch, active?.environmentId ?? null)
  const caseName = useCaseName(selected?.environmentId ?? null, selected?.projectId ?? null)
  const wantedName = useCaseName(caseOn, projectId)
  // Without a computer that could do the work, nothing speaks against the case that the lawyer wants.
  const shownName = active === null ? wantedName : caseName
  const [width, setWidth] = useState(0)
  const [isAdding, setIsAdding] = useState(false)
  const [menuOf, setMenuOf] = useState<string | null>(null)
  const given = useRouteText("ImageProcessing")
  const begin = useEffectEvent(() => {
    const environmentId = given("environmentId")
    if (environmentId !== null) {
      batch.chooseComputer(EnvironmentId.make(environmentId))
      batch.change({ projectId: given("projectId") })
    }
    takeUpLayout(batch).catch(() => undefined)
  })
  useEffect(() => begin(), [])
  useEffect(() => keepOpen(batch), [batch])

  const isComputerRemoved = useIsComputerRemoved(batch)
  const beginNext = useEffectEvent(() =>
    navigation.setParams({ batch: beginNextBatch(batch.get()).draftKey })
  )
  // The images are then offered again, here and on other screens, and can go to another computer.
  useEffect(() => {
    if (isComputerRemoved) beginNext()
  }, [isComputerRemoved])

  const columns = Math.max(3, Math.ceil(width / WIDEST_TILE))
  const tile = Math.floor((width - (columns - 1) * GAP) / columns)
  const failed = materials.filter(({ status }) => status === "failed").length
  const obstacle = useWhyNoComputer(active === null ? computers : [active], "处理图片")
  const isReading = useIsUnderWay(pickingFor(draftKey))
  const left = useLeftImages(batch)
  const blocker =
    left?.draftKey === draftKey
      ? "先确认上次的 PDF 做好了没有"
      : nextStepBlocker(materials, selected !== null, obstacle === null)
  const pick = (source: ImageSource) => {
    if (active === null) return
    const { environmentId } = active
    batch.chooseComputer(environmentId)
    if (source === "case")
      return navigation.navigate("ImageProcessingCase", { batch: draftKey, environmentId, mode: "browse" })
    // Whoever comes back to a client's papers finds them with that client's case.
    if (selected !== null) batch.propose(selected.projectId)
    void addImages(batch, environmentId, source)
  }
  const goOn = () => {
    if (selected === null || active === null) return
    batch.propose(selected.projectId)
    batch.renew()
    navigation.navigate("ImageProcessingPreview", { batch: draftKey, environmentId: active.environmentId })
  }
  return (
    <>
      <Screen
        title="图片处理"
        subtitle={`${materials.length} 个素材 · 长按调整顺序`}
        foot={
          <BottomBar note={isReading ? "前面选的图片还在读取…" : (blocker ?? "预览和生成用同一套排版")}>
            <Button
              label="下一步：看看排版"
              className="min-h-12 flex-1"
              disabled={blocker !== null || active === null}
              onPress={goOn}
            />
          </BottomBar>
        }
      >
        {obstacle !== null && <Obstacle text={obstacle} />}
        {left !== null && (
          <LeftImagesCard
            batch={batch}
            left={left}
            computers={computers}
            active={active}
            onShow={(next) => navigation.setParams({ batch: next })}
          />
        )}
        <SettingsSection title="素材">
          <View
            className="flex-row flex-wrap"
            style={{ gap: GAP }}
            onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
          >
            {width > 0 &&
              materials.map((material, index) => (
                <MaterialTile
                  key={material.localId}
                  material={material}
                  position={index + 1}
                  width={tile}
                  settings={settings}
                  isComputerHere={obstacle === null}
                  onRetry={() => void batch.retry()}
                  onMenu={() => setMenuOf(material.localId)}
                />
              ))}
            {width > 0 && materials.length < MAX_MATERIALS && (
              <AddTile width={tile} disabled={active === null} onPress={() => setIsAdding(true)} />
            )}
          </View>
          {failed > 0 && (
            <AppText className="px-2 pt-2 text-sm text-foreground-muted">
              {`${failed} 张没能处理，点一下重试；生成时会略过，可长按删除。`}
            </AppText>
          )}
        </SettingsSection>
        <LayoutSettings batch={batch} />
        <RowGroup title="存到哪">
          <LinkRow
            icon="folder"
            label={shownName ?? "选一个案件"}
            description={
              shownName === null && wantedName !== null
                ? `「${wantedName}」在另一台电脑上，PDF 存不进去`
                : "存进案件产出，同时可分享"
            }
            disabled={active === null}
            onPress={() =>
              active &&
              navigation.navigate("ImageProcessingCase", {
                batch: draftKey,
                environmentId: active.environmentId,
                mode: "store"
              })
            }
          />
        </RowGroup>
      </Screen>
      <SourceSheet
        visible={isAdding}
        title="添加素材"
        sources={SOURCES}
        computers={offered}
        chosen={active}
        work="生成"
        onChoose={({ environmentId }) => batch.chooseComputer(environmentId)}
        onPick={pick}
        onClose={() => setIsAdding(false)}
      />
      <MaterialMenu batch={batch} localId={menuOf} onClose={() => setMenuOf(null)} />
    </>
  )
}
