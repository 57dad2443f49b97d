import * as RpcGroup from "effect/rpc/RpcGroup"
import * as assistant from "./assistantMethods.ts"
import { AttachmentChunkMethods } from "./attachmentChunks.ts"
import * as capture from "./captureMethods.ts"
import * as caseFiles from "./caseFiles.ts"
import * as cases from "./caseMethods.ts"
import { WsVeskoraRegisterDeviceRpc } from "./deviceRegistration.ts"
import * as images from "./imageMethods.ts"
import * as reviews from "./reviewMethods.ts"
import * as threads from "./threadActions.ts"
import * as workbench from "./workbenchMethods.ts"

/** What a computer offers to a lawyer's phone, beside what it offers to every client. */
export const ProductRpcs = RpcGroup.make(
  WsVeskoraRegisterDeviceRpc,
  ...AttachmentChunkMethods,
  caseFiles.WsVeskoraCaseFilesReadChunkRpc,
  caseFiles.WsVeskoraDocumentsExportChunkRpc,
  cases.WsVeskoraCaseListRpc,
  cases.WsVeskoraCaseOverviewRpc,
  cases.WsVeskoraCaseMaterialsRpc,
  cases.WsVeskoraRevenueSummaryRpc,
  assistant.WsVeskoraAssistantSnapshotRpc,
  assistant.WsVeskoraAssistantDecideRpc,
  assistant.WsVeskoraAssistantSendPromptRpc,
  assistant.WsVeskoraAssistantCancelRpc,
  assistant.WsVeskoraAssistantRetryRpc,
  assistant.WsVeskoraAssistantAnswerRpc,
  assistant.WsVeskoraAssistantRunPatrolRpc,
  assistant.WsVeskoraAssistantToggleRoutineRpc,
  assistant.WsVeskoraAssistantSetAutonomyTierRpc,
  assistant.WsVeskoraAssistantHistoryDayRpc,
  workbench.WsVeskoraWorkbenchSnapshotRpc,
  workbench.WsVeskoraWorkbenchCompleteEventRpc,
  workbench.WsVeskoraWorkbenchCompleteTaskRpc,
  workbench.WsVeskoraWorkbenchCreateTaskRpc,
  workbench.WsVeskoraWorkbenchCreateEventRpc,
  workbench.WsVeskoraSyncGetKeyRpc,
  capture.WsVeskoraCaptureNoteRpc,
  capture.WsVeskoraVoiceTranscribeRpc,
  reviews.WsVeskoraReviewListRpc,
  reviews.WsVeskoraReviewStartRpc,
  reviews.WsVeskoraReviewGetRpc,
  reviews.WsVeskoraReviewConfirmRpc,
  reviews.WsVeskoraReviewDecideRpc,
  reviews.WsVeskoraReviewRetryRpc,
  reviews.WsVeskoraReviewOpinionRpc,
  images.WsVeskoraImagesPrepareRpc,
  images.WsVeskoraImagesExportRpc,
  images.WsVeskoraImagesReleaseRpc,
  images.WsVeskoraImagesProgressRpc,
  threads.WsVeskoraThreadAddToProjectRpc,
  threads.WsVeskoraThreadRetryRpc,
  threads.WsVeskoraBlockActionRpc,
  threads.WsVeskoraBlockMarksRpc
)
