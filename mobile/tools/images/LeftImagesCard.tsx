import { useEffect, useState } from "react"
import { View } from "react-native"
import { useReachability } from "../../connection/computers/reachability"
import { sameCaseRef } from "../../frame/navigation/selectedCase"
import type { AskedPdf } from "../../outbox/drafts/keptBatch"
import { useIsSeen } from "../../theme/navigation/useIsSeen"
import { DecidingView } from "../../theme/presses/DecidingView"
import { AppText } from "../../theme/text/AppText"
import { Button } from "../../theme/views/Button"
import { Card } from "../../theme/views/Card"
import type { ToolComputer } from "../computers/toolComputers"
import { LeftPages } from "../pages/LeftPages"
import { lookForPdf } from "./askedPdf"
import type { ImageBatch } from "./batch/imageBatch"
import { useCaseForPdf } from "./imageComputers"
import { DEFAULT_SETTINGS } from "./imageMaterials"
import { computerFor, deleteImages, forgetAsked, goOnWith, letGoOfMade } from "./leftImages"
import { beginNextBatch } from "./openBatches"
import type { LeftImages } from "./useLeftImages"

/** The pause before a computer that is at work is asked again. */
const PAUSE_MS = 2000

type Fate = "asking" | "at work" | "unknown"

const NONE: ReadonlyArray<string> = []

/** What has become of a PDF for which the computer gave no answer. Its images stay until the lawyer has looked. */
const useFate = (asked: AskedPdf): { readonly fate: Fate; readonly alike: ReadonlyArray<string> } => {
  const reachability = useReachability(asked.environmentId)
  const isSeen = useIsSeen()
  const [fate, setFate] = useState<Fate>("asking")
  const [alike, setAlike] = useState(NONE)
  // Stays "unknown" while the computer that came back is asked. The buttons go only if it is still at work.
  if (reachability === "away" && fate !== "unknown") setFate("unknown")
  useEffect(() => {
    if (!isSeen || reachability !== "here") return
    let timer: ReturnType<typeof setTimeout> | undefined
    let isOver = false
    const look = async () => {
      const found = await lookForPdf(asked)
      if (isOver) return
      if (found === "at work") {
        setFate(found)
        timer = setTimeout(() => void look(), PAUSE_MS)
      } else {
        setAlike(found)
        setFate("unknown")
      }
    }
    void look()
    return () => {
      isOver = true
      clearTimeout(timer)
    }
  }, [asked, isSeen, reachability])
  return { fate, alike }
}

const TITLES: Readonly<Record<Fate, string>> = {
  asking: "正在问电脑 PDF 做好了没有",
  "at work": "电脑还在生成 PDF",
  unknown: "PDF 可能已经生成，先看看案件材料"
}

function AskedPdfCard({
  asked,
  left,
  onAgain,
  onMade
}: {
  readonly left: LeftImages
  readonly asked: AskedPdf
  readonly onAgain: () => void
  readonly onMade: () => void
}) {
  const { caseTitle, draftKey } = left
  const { alike, fate } = useFate(asked)
  const place = `${asked.filename}，存进${caseTitle === null ? "案件" : `「${caseTitle}」`}的产出`
  const others =
    alike.length === 0 ? "" : `案件里新有${alike.map((name) => `「${name}」`).join("")}，先看看是不是它。`
  return (
    <Card className="gap-4 p-5">
      <View className="gap-1" accessibilityLiveRegion="polite">
        <AppText className="font-orvel-bold text-lg">{TITLES[fate]}</AppText>
        <AppText className="text-sm text-foreground-muted">
          {fate === "unknown"
            ? `${place}。${others}点「已经有了」后，手机上不再留着这 ${asked.images.length} 张。`
            : place}
        </AppText>
      </View>
      {fate === "unknown" && (
        // The buttons come with the computer's answer, where she may be about to add images.
        <DecidingView isUnasked className="flex-row flex-wrap gap-2.5">
          <Button
            label="已经有了"
            look="quiet"
            className="grow px-3"
            onPress={() => {
              letGoOfMade(draftKey, asked, alike.length === 1 ? alike[0]! : null)
              onMade()
            }}
          />
          <Button label="再生成一次" look="quiet" className="grow px-3" onPress={onAgain} />
        </DecidingView>
      )}
    </Card>
  )
}

interface LeftImagesCardProps {
  readonly left: LeftImages
  readonly computers: ReadonlyArray<ToolComputer>
  readonly active: ToolComputer | null
  /** The batch of the screen. */
  readonly batch: ImageBatch
  readonly onShow: (draftKey: string) => void
}

/** Images that are in no PDF yet, as far as the phone knows. */
export function LeftImagesCard({ active, batch, computers, left, onShow }: LeftImagesCardProps) {
  const { asked, caseTitle, draftKey, images, project = null } = left
  const computer = computerFor(left, computers, active)
  const shownCase = useCaseForPdf(batch, active?.environmentId ?? null)
  const goOn = () => {
    if (computer === null) return
    // Images that were still being read when the lawyer left have no layout. The header on the screen may be another client's.
    const usual = sameCaseRef(shownCase, project) ? batch.get().settings : DEFAULT_SETTINGS
    goOnWith({ ...left, settings: left.settings ?? usual }, computer)
    onShow(draftKey)
  }
  if (asked !== undefined) {
    const again = () => {
      forgetAsked(draftKey)
      goOn()
    }
    const startOver = () => {
      if (draftKey === batch.draftKey) onShow(beginNextBatch(batch.get()).draftKey)
    }
    return <AskedPdfCard key={draftKey} left={left} asked={asked} onAgain={again} onMade={startOver} />
  }
  const count = images.length
  const ofCase = images.filter((image) => image.ofCase !== undefined).length
  const detail =
    ofCase === 0 ? `${count} 张都留在手机上，不用重拍` : `${count} 张都留着，其中 ${ofCase} 张在电脑的案件里`
  return (
    <LeftPages
      title={caseTitle === null ? "有一组图片还没生成 PDF" : `给「${caseTitle}」的图片还没生成 PDF`}
      detail={detail}
      what={`这 ${count} 张图片`}
      disabled={computer === null}
      isOwnAwaited={computer === null && active !== null}
      onDelete={() => deleteImages(left)}
      onGoOn={goOn}
    />
  )
}
