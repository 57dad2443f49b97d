import type { Rect } from "@quarnix/shared/image-pages/pageGeometry"
import { concatTransformationMatrix } from "pdf-lib"
import type { Turn } from "./sourceImage.ts"

/** Lays the unit square, in which every image is drawn, over a box in points. */
export const turned = (turn: Turn, { height: h, width: w, x, y }: Rect) => {
  const matrices = {
    1: [w, 0, 0, h, x, y],
    2: [-w, 0, 0, h, x + w, y],
    3: [-w, 0, 0, -h, x + w, y + h],
    4: [w, 0, 0, -h, x, y + h],
    5: [0, -h, -w, 0, x + w, y + h],
    6: [0, -h, w, 0, x, y + h],
    7: [0, h, w, 0, x, y],
    8: [0, h, -w, 0, x + w, y]
  } as const
  const [a, b, c, d, e, f] = matrices[turn]
  return concatTransformationMatrix(a, b, c, d, e, f)
}
