import { useState } from "react"
import { useRouteText } from "../../theme/navigation/useRouteText"
import type { ImageBatch } from "./batch/imageBatch"
import { beginBatch, findBatch } from "./openBatches"

type ImageRoute =
  | "ImageProcessing"
  | "ImageProcessingCase"
  | "ImageProcessingCaseFiles"
  | "ImageProcessingPreview"
  | "ImageProcessingDone"

/** The batch whose key the screen was given. Without a key, or if that batch has ended, the screen begins another. */
export const useImageBatch = (route: ImageRoute): ImageBatch => {
  const given = findBatch(useRouteText(route)("batch"))
  const [shown, show] = useState(() => given ?? beginBatch())
  if (given !== undefined && given !== shown) show(given)
  return given ?? shown
}
