import type { Feature } from "../../theme/navigation/feature"

/** The screens draw their own headers. */
export const images: Feature<{
  /** The case that the PDF is for, where that is known. */
  ImageProcessing: { readonly environmentId: string; readonly projectId: string } | undefined
  ImageProcessingCase: { readonly environmentId: string; readonly mode: "browse" | "store" }
  ImageProcessingCaseFiles: {
    readonly environmentId: string
    readonly projectId: string
    readonly projectTitle: string
  }
  ImageProcessingPreview: { readonly environmentId: string }
  ImageProcessingDone: { readonly environmentId: string }
}> = {
  routes: {
    ImageProcessing: {
      path: "tools/image-processing",
      query: ["environmentId", "projectId"],
      screen: () => import("./ImageProcessingScreen")
    },
    ImageProcessingCase: { screen: () => import("./ImageCaseScreen") },
    ImageProcessingCaseFiles: { screen: () => import("./ImageCaseFilesScreen") },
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
