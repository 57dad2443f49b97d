import { use } from "react"
import { Pressable } from "react-native"
import { spokenDrawing } from "../../blocks/svg/sanitizeRichSvg"
import { OpenFileContext } from "../../media/opening/openedFile"
import type { CardProps } from "../cardProps"
import { SvgDrawing } from "../drawing/SvgDrawing"
import { RichCard } from "../RichCard"
import { useCardContentWidth } from "../useCardContentWidth"

const TALLEST = 480

/** The card's padding and border on both sides. */
const INSET = 26

/** Shows a whole drawing, in which words may be small. A press opens it larger. */
export function SvgBlockCard({ block }: CardProps<"svg">) {
  const open = use(OpenFileContext)
  const { onLayout, width: room } = useCardContentWidth(INSET)
  const [, , width, height] = block.viewBox
  const scale = Math.min(room / width, TALLEST / height)
  return (
    <RichCard className="p-3">
      <Pressable
        accessibilityRole={open === null ? "image" : "button"}
        accessibilityLabel={spokenDrawing(block)}
        accessibilityHint={open === null ? undefined : "放大查看"}
        disabled={open === null}
        onPress={() => open?.({ kind: "drawing", drawing: block })}
        onLayout={onLayout}
        className="items-center active:opacity-80"
      >
        {room > 0 && (
          <SvgDrawing drawing={block} width={Math.round(width * scale)} height={Math.round(height * scale)} />
        )}
      </Pressable>
    </RichCard>
  )
}
