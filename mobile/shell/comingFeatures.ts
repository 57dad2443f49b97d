import type { Feature } from "../theme/navigation/feature"

// Screens that are yet to come. Each moves to its feature when that is built; until then its links already lead to a
// page that says so.

interface CaseChoice {
  readonly environmentId?: string
  readonly projectId?: string
  readonly projectTitle?: string
}

interface ReviewRef {
  readonly environmentId: string
  readonly runId: string
}

export const documentTools: Feature<{
  ContractReview: undefined
  ContractReviewCase: {
    readonly environmentId: string
    readonly mode: "upload" | "case_file"
    readonly attachmentIds?: ReadonlyArray<string>
  }
  ContractReviewCaseFiles: CaseChoice
  ContractReviewRun: ReviewRef
  ContractReviewFinding: ReviewRef & { readonly findingId: string }
  ContractReviewOpinion: ReviewRef
  ImageProcessing: undefined
  ImageProcessingCase: { readonly environmentId: string; readonly mode: "browse" | "store" }
  ImageProcessingCaseFiles: CaseChoice
  ImageProcessingPreview: { readonly environmentId: string }
  ImageProcessingDone: { readonly environmentId: string }
}> = {
  routes: {
    ContractReview: { path: "tools/contract-review", title: "合同审查" },
    ContractReviewCase: { title: "合同审查" },
    ContractReviewCaseFiles: {},
    ContractReviewRun: { path: "tools/contract-review/:environmentId/:runId", title: "合同审查" },
    ContractReviewFinding: {
      path: "tools/contract-review/:environmentId/:runId/finding/:findingId",
      title: "合同审查"
    },
    ContractReviewOpinion: {
      path: "tools/contract-review/:environmentId/:runId/opinion",
      title: "审查意见书"
    },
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
