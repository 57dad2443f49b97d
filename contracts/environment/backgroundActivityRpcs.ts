import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import {
  BackgroundPolicySnapshot,
  ClientActivityReportInput,
  HostPowerSnapshot
} from "./backgroundActivity.ts"

export const BackgroundActivityRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.serverReportClientActivity, { payload: ClientActivityReportInput }),
  declareRequest(WS_METHODS.serverReportHostPowerState, { payload: HostPowerSnapshot }),
  declareRequest(WS_METHODS.serverGetBackgroundPolicy, { success: BackgroundPolicySnapshot }),
  declareStream(WS_METHODS.subscribeBackgroundPolicy, { success: BackgroundPolicySnapshot })
)
