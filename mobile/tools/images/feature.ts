import type { Feature } from "../../theme/navigation/feature"

/** The screens draw their own headers. */
export const images: Feature<{
  /** The case that the PDF is for, where that is known. */
  ImageProcessing: { readonly environmentId: string; readonly projectId: string } | undefined
  ImageProcessingCase: { readonly environmentId: string; readonly mode: "browse" | "store" }
  ImageProcessingCaseFiles: { readonly environmentId: string; readonly projectId: string }
  ImageProcessingPreview: { readonly environmentId: string }
  ImageProcessingDone: { readonly environmentId: string }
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
