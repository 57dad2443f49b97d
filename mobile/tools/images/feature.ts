import type { Feature } from "../../theme/navigation/feature"

/** Each screen is given the key of its batch. A link gives none. */
interface OfBatch {
  readonly batch: string
}

/** The screens draw their own headers. */
export const images: Feature<{
  /** The case that the PDF is for, where that is known. */
  ImageProcessing:
    | ({ readonly environmentId: string; readonly projectId: string } & Partial<OfBatch>)
    | undefined
  ImageProcessingCase: OfBatch & { readonly environmentId: string; readonly mode: "browse" | "store" }
  ImageProcessingCaseFiles: OfBatch & { readonly environmentId: string; readonly projectId: string }
  ImageProcessingPreview: OfBatch & { readonly environmentId: string }
  ImageProcessingDone: OfBatch & { readonly environmentId: string }
}> = {
  routes: {
    ImageProcessing: {
      path: "tools/image-processing",
      query: ["environmentId", "projectId"],
      screen: () => import("./ImageProcessingScreen")
    },
    ImageProcessingCase: {
      path: "tools/image-processing/case",
      query: ["environmentId", "mode"],
      screen: () => import("./ImageCaseScreen")
    },
    ImageProcessingCaseFiles: {
      path: "tools/image-processing/case-files",
      query: ["environmentId", "projectId"],
      screen: () => import("./ImageCaseFilesScreen")
    },
    ImageProcessingPreview: {
      path: "tools/image-processing/preview",
      query: ["environmentId"],
      screen: () => import("./ImagePreviewScreen")
    },
    ImageProcessingDone: {
      path: "tools/image-processing/done",
      query: ["environmentId"],
      screen: () => import("./ImageDoneScreen")
    }
  }
}
