import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { AuthAccessStreamError, AuthAccessStreamEvent } from "./authorization.ts"
import {
  RelayClientInstallFailedError,
  RelayClientInstallProgressEventSchema,
  RelayClientStatusSchema
} from "./relayClient.ts"

/** Who may reach a computer, and the program through which the relay reaches it. */
export const AccessRpcs = RpcGroup.make(
  declareStream(WS_METHODS.subscribeAuthAccess, {
    success: AuthAccessStreamEvent,
    errors: [AuthAccessStreamError]
  }),
  declareRequest(WS_METHODS.cloudGetRelayClientStatus, { success: RelayClientStatusSchema }),
  declareStream(WS_METHODS.cloudInstallRelayClient, {
    success: RelayClientInstallProgressEventSchema,
    errors: [RelayClientInstallFailedError]
  })
)
