import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { DeviceActionInput, DeviceDetail, DeviceDetailInput } from "./deviceActions.ts"
import { DeviceError } from "./deviceErrors.ts"
import { SshDeviceHostConfig } from "./deviceHosts.ts"
import {
  DeviceCloseInput,
  DeviceConfigureInput,
  DeviceHostSummary,
  DeviceListInput,
  DeviceOpenInput,
  DeviceServiceState,
  DeviceSession,
  DeviceShutdownInput
} from "./devices.ts"

const errors = [DeviceError] as const

export const DeviceRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.deviceConfigure, {
    payload: DeviceConfigureInput,
    success: DeviceServiceState,
    errors
  }),
  declareRequest(WS_METHODS.deviceList, { payload: DeviceListInput, success: DeviceServiceState, errors }),
  declareRequest(WS_METHODS.deviceTestHost, {
    payload: SshDeviceHostConfig,
    success: DeviceHostSummary,
    errors
  }),
  declareRequest(WS_METHODS.deviceOpen, { payload: DeviceOpenInput, success: DeviceSession, errors }),
  declareRequest(WS_METHODS.deviceClose, { payload: DeviceCloseInput, errors }),
  declareRequest(WS_METHODS.deviceShutdown, { payload: DeviceShutdownInput, errors }),
  declareRequest(WS_METHODS.deviceDetail, { payload: DeviceDetailInput, success: DeviceDetail, errors }),
  declareRequest(WS_METHODS.deviceAction, { payload: DeviceActionInput, success: DeviceDetail, errors }),
  declareStream(WS_METHODS.subscribeDeviceState, { success: DeviceServiceState })
)
