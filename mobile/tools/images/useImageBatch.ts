import { useState } from "react"
import { useRouteText } from "../../theme/navigation/useRouteText"
import type { ImageBatch } from "./batch/imageBatch"
import { beginBatch, openBatch } from "./openBatches"

type ImageRoute =
  | "ImageProcessing"
  | "ImageProcessingCase"
  | "ImageProcessingCaseFiles"
  | "ImageProcessingPreview"
  | "ImageProcessingDone"

/** The batch that the screen's address names. A screen that is opened from elsewhere begins one. */
export const useImageBatch = (route: ImageRoute): ImageBatch => {
  const named = openBatch(useRouteText(route)("batch"))
  const [shown, show] = useState(() => named ?? beginBatch())
  if (named !== undefined && named !== shown) show(named)
  return named ?? shown
}
