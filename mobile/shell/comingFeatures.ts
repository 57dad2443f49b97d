import type { Feature } from "../theme/navigation/feature"

// Screens that are yet to come. Each moves to its feature when that is built; until then its links already lead to a
// page that says so.

interface CaseChoice {
  readonly environmentId?: string
  readonly projectId?: string
  readonly projectTitle?: string
}

export const documentTools: Feature<{
  ImageProcessing: undefined
  ImageProcessingCase: { readonly environmentId: string; readonly mode: "browse" | "store" }
  ImageProcessingCaseFiles: CaseChoice
  ImageProcessingPreview: { readonly environmentId: string }
  ImageProcessingDone: { readonly environmentId: string }
}> = {
  routes: {
    ImageProcessing: { path: "tools/image-processing", title: "图片处理" },
    ImageProcessingCase: { title: "图片处理" },
    ImageProcessingCaseFiles: {},
    ImageProcessingPreview: {
      path: "tools/image-processing/preview",
      title: "排版预览",
      query: ["environmentId"]
    },
    ImageProcessingDone: { path: "tools/image-processing/done", title: "图片处理", query: ["environmentId"] }
  }
}
