import type { LayoutPage } from "@quarnix/shared/image-pages/layoutPages"
import {
  cellRect,
  fitted,
  IMAGE_LAYOUT_MM,
  pageGeometry,
  type Rect
} from "@quarnix/shared/image-pages/pageGeometry"
import { Image, Text, View } from "react-native"
import type { ImageSettings } from "../../outbox/drafts/keptBatch"
import type { PreviewItem } from "./imageMaterials"
import { useMaterialAddress } from "./useMaterialAddress"

interface PaperProps {
  readonly page: LayoutPage<PreviewItem>
  /** The number that the page has in the PDF, from 1. */
  readonly pageNumber: number
  readonly settings: ImageSettings
  /** Units of the screen per millimetre. */
  readonly scale: number
}

const FOOT_MM = 5

function CellContent({
  cell,
  item,
  scale
}: {
  readonly item: PreviewItem
  readonly cell: Rect
  readonly scale: number
}) {
  const { height, material, top, unsafe } = item
  const { prepared } = material
  const box = fitted(cell, prepared.width, height)
  const perRow = box.scale * scale
  const address = useMaterialAddress(material, prepared.width * perRow)
  return (
    <View
      testID="page-image"
      className="absolute overflow-hidden bg-[#e8e8e8]"
      style={{
        left: box.x * scale,
        top: box.y * scale,
        width: box.width * scale,
        height: box.height * scale
      }}
    >
      {address !== null && (
        <Image
          accessible={false}
          source={{ uri: address }}
          resizeMethod="resize"
          resizeMode="stretch"
          style={{
            position: "absolute",
            top: -top * perRow,
            width: prepared.width * perRow,
            height: prepared.height * perRow
          }}
        />
      )}
      {unsafe && <View className="absolute inset-x-0 bottom-0 border-b-2 border-dashed border-[#c94a38]" />}
    </View>
  )
}

/** A page as it will be printed: it stays white in the dark, and its letters keep their size. */
export function Paper({ page, pageNumber, scale, settings }: PaperProps) {
  const { cls, items, orientation } = page
  const header = settings.header.trim()
  const geometry = pageGeometry({
    orientation,
    cls,
    perPage: settings.perPage,
    hasHeader: header !== ""
  })
  const side = IMAGE_LAYOUT_MM.side * scale
  const foot = FOOT_MM * scale
  return (
    <View
      testID="page"
      accessibilityLabel={`第 ${pageNumber} 页，${items.length} 张图片`}
      className="bg-white shadow-md"
      style={{ width: geometry.width * scale, height: geometry.height * scale }}
    >
      {header !== "" && (
        <Text
          numberOfLines={1}
          allowFontScaling={false}
          className="absolute text-center text-[#555555]"
          style={{
            left: side,
            right: side,
            top: IMAGE_LAYOUT_MM.top * scale,
            fontSize: Math.max(7, 3.4 * scale),
            lineHeight: Math.max(7, 3.4 * scale) * 1.2
          }}
        >
          {header}
        </Text>
      )}
      {items.map((item, index) => (
        <CellContent key={item.id} item={item} cell={cellRect(geometry, index)} scale={scale} />
      ))}
      {settings.pageNumbers && (
        <Text
          allowFontScaling={false}
          className="absolute inset-x-0 text-center text-[#737373]"
          style={{ bottom: foot, fontSize: Math.max(7, 3 * scale) }}
        >
          {`第 ${pageNumber} 页`}
        </Text>
      )}
      <Text
        allowFontScaling={false}
        className="absolute text-[#b3b3b3]"
        style={{ right: side, bottom: foot, fontSize: Math.max(6, 2.6 * scale) }}
      >
        梧岚
      </Text>
    </View>
  )
}
