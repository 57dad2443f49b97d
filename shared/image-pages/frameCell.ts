import { fitted, type Rect } from "./pageGeometry.ts"

type Size = Pick<Rect, "width" | "height">

/** An image at the top of its cell, with a caption right below it. */
export const frameCellLayout = (cell: Size, image: Size, labelHeight: number) => {
  const room = { x: 0, y: 0, width: cell.width, height: Math.max(0, cell.height - labelHeight) }
  const { height, width, x } = fitted(room, image.width, image.height)
  return { imageX: x, imageWidth: width, imageHeight: height, labelTop: height, labelHeight }
}
