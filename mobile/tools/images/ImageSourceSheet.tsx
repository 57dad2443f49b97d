import { useState } from "react"
import { ActionMenuSheet, type MenuEntry } from "./ActionMenuSheet"
import type { useActiveImageComputer } from "./imageComputers"
import { imageBatch } from "./imageProcessing"

interface ImageSourceSheetProps extends ReturnType<typeof useActiveImageComputer> {
  readonly visible: boolean
  readonly onPick: (source: "camera" | "library" | "case") => void
  readonly onClose: () => void
}

/** Where the next images come from, and which computer makes the PDF. */
export function ImageSourceSheet({
  active,
  locked,
  onClose,
  onPick,
  usable,
  visible
}: ImageSourceSheetProps) {
  const [isChoosing, setIsChoosing] = useState(false)
  const close = () => {
    setIsChoosing(false)
    onClose()
  }
  const canChoose = !locked && usable.length > 1
  const computers: ReadonlyArray<MenuEntry> = isChoosing
    ? usable.map(({ environmentId, label }) => ({
        label,
        chosen: environmentId === active?.environmentId,
        staysOpen: true,
        onPress: () => {
          setIsChoosing(false)
          imageBatch.chooseComputer(environmentId)
        }
      }))
    : []
  return (
    <ActionMenuSheet
      visible={visible}
      title="添加素材"
      onClose={close}
      entries={[
        { label: "拍照", hint: "多页连拍", icon: "camera", onPress: () => onPick("camera") },
        { label: "从相册选", hint: "截图、照片", icon: "photo", onPress: () => onPick("library") },
        { label: "案件里的图片", hint: "电脑上的", icon: "folder", onPress: () => onPick("case") },
        {
          label:
            active === null
              ? "没有在线的电脑"
              : `交给 ${active.label} 生成 · ${active.online ? "在线" : "不在线"}`,
          icon: "desktopcomputer",
          staysOpen: true,
          isNote: !canChoose,
          onPress: () => setIsChoosing(!isChoosing)
        },
        ...computers
      ]}
    />
  )
}
