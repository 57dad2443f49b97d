import { useState } from "react"
import { type LayoutChangeEvent, View } from "react-native"
import { type SanitizedRichSvg, spokenDrawing } from "../../blocks/svg/sanitizeRichSvg"
import { SvgDrawing } from "../../cards/drawing/SvgDrawing"
import { PreviewWindow } from "./PreviewWindow"
import { ZoomArea } from "./ZoomArea"

/**
 * A phone draws once, and zooming only enlarges the pixels. So a drawing is made up to this many times larger than it is
 * shown, but not larger than `MOST_AREA`, to save memory.
 */
const FINEST = 2.5
const MOST_AREA = 1_200_000

interface DrawingPreviewProps {
  readonly drawing: SanitizedRichSvg
  readonly onClose: () => void
}

/** A drawing on all of the screen, where its words can be made as large as one needs them. */
export function DrawingPreview({ drawing, onClose }: DrawingPreviewProps) {
  const [, , width, height] = drawing.viewBox
  const [room, setRoom] = useState({ width: 0, height: 0 })
  const onLayout = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    setRoom({ width: layout.width, height: layout.height })
  const fitting = Math.min(room.width / width, room.height / height)
  const finer = Math.max(1, Math.min(FINEST, Math.sqrt(MOST_AREA / (width * height)) / fitting))
  const scale = finer * fitting
  return (
    <PreviewWindow title={drawing.label ?? "示意图"} closeLabel="关闭示意图" ground="card" onClose={onClose}>
      <ZoomArea onPullAway={onClose}>
        <View
          accessible
          accessibilityRole="image"
          accessibilityLabel={spokenDrawing(drawing)}
          onLayout={onLayout}
          className="mx-3 flex-1 items-center justify-center"
        >
          {scale > 0 && (
            <View className="shrink-0" style={{ transform: [{ scale: 1 / finer }] }}>
              <SvgDrawing drawing={drawing} width={width * scale} height={height * scale} />
            </View>
          )}
        </View>
      </ZoomArea>
    </PreviewWindow>
  )
}
