import type { Feature } from "../../theme/navigation/feature"

interface ReviewRef {
  readonly environmentId: string
  readonly runId: string
}

export const contractReview: Feature<{
  /** The case that the contract belongs to, where that is known. */
  ContractReview: { readonly environmentId: string; readonly projectId: string } | undefined
  ContractReviewCase: {
    readonly environmentId: string
    readonly mode: "upload" | "case_file"
    readonly attachmentIds: ReadonlyArray<string>
  }
  ContractReviewCaseFiles: { readonly environmentId: string; readonly projectId: string }
  ContractReviewRun: ReviewRef
  ContractReviewFinding: ReviewRef & { readonly findingId: string }
  ContractReviewOpinion: ReviewRef
}> = {
  routes: {
    ContractReview: {
      path: "tools/contract-review",
      query: ["environmentId", "projectId"],
      screen: () => import("./home/ContractReviewHomeRouteScreen")
    },
    ContractReviewCase: {
      path: "tools/contract-review/case",
      query: ["environmentId", "mode", "attachmentIds"],
      screen: () => import("./start/ContractReviewCaseRouteScreen")
    },
    ContractReviewCaseFiles: {
      path: "tools/contract-review/case-files",
      query: ["environmentId", "projectId"],
      screen: () => import("./start/ContractReviewCaseFilesRouteScreen")
    },
    ContractReviewRun: {
      path: "tools/contract-review/:environmentId/:runId",
      screen: () => import("./run/ContractReviewRunRouteScreen")
    },
    ContractReviewFinding: {
      path: "tools/contract-review/:environmentId/:runId/finding/:findingId",
      screen: () => import("./run/ContractReviewFindingRouteScreen")
    },
    ContractReviewOpinion: {
      path: "tools/contract-review/:environmentId/:runId/opinion",
      screen: () => import("./opinion/ContractReviewOpinionRouteScreen")
    }
  }
}
