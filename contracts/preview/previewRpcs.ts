import * as RpcGroup from "effect/rpc/RpcGroup"
import * as Schema from "effect/Schema"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { PreviewAutomationError } from "./previewAutomationErrors.ts"
import {
  PreviewAutomationHost,
  PreviewAutomationHostFocus,
  PreviewAutomationResponse,
  PreviewAutomationStreamEvent
} from "./previewAutomationHosts.ts"
import {
  ConfiguredLocalServerUrls,
  DiscoveredLocalServerList,
  PreviewCloseInput,
  PreviewError,
  PreviewEvent,
  PreviewListInput,
  PreviewListResult,
  PreviewNavigateInput,
  PreviewOpenInput,
  PreviewRefreshInput,
  PreviewReportStatusInput,
  PreviewResizeInput,
  PreviewSessionSnapshot
} from "./previewSessions.ts"

const errors = [PreviewError] as const

export const PreviewRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.previewOpen, {
    payload: PreviewOpenInput,
    success: PreviewSessionSnapshot,
    errors
  }),
  declareRequest(WS_METHODS.previewNavigate, {
    payload: PreviewNavigateInput,
    success: PreviewSessionSnapshot,
    errors
  }),
  declareRequest(WS_METHODS.previewResize, {
    payload: PreviewResizeInput,
    success: PreviewSessionSnapshot,
    errors
  }),
  declareRequest(WS_METHODS.previewRefresh, { payload: PreviewRefreshInput, errors }),
  declareRequest(WS_METHODS.previewClose, { payload: PreviewCloseInput, errors }),
  declareRequest(WS_METHODS.previewList, { payload: PreviewListInput, success: PreviewListResult }),
  declareRequest(WS_METHODS.previewReportStatus, { payload: PreviewReportStatusInput, errors }),
  declareStream(WS_METHODS.previewAutomationConnect, {
    payload: PreviewAutomationHost,
    success: PreviewAutomationStreamEvent,
    errors: [PreviewAutomationError]
  }),
  declareRequest(WS_METHODS.previewAutomationRespond, {
    payload: PreviewAutomationResponse,
    errors: [PreviewAutomationError]
  }),
  declareRequest(WS_METHODS.previewAutomationFocusHost, { payload: PreviewAutomationHostFocus }),
  declareStream(WS_METHODS.subscribePreviewEvents, { success: PreviewEvent }),
  declareStream(WS_METHODS.subscribeDiscoveredLocalServers, {
    payload: Schema.Struct({ configuredUrls: Schema.optionalKey(ConfiguredLocalServerUrls) }),
    success: DiscoveredLocalServerList
  })
)
