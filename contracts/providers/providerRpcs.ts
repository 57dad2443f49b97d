import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import {
  ProviderUploadFeedbackError,
  ProviderUploadFeedbackInput,
  ProviderUploadFeedbackResult
} from "./providerSessions.ts"
import {
  ProviderAuthCancelInput,
  ProviderAuthCompleteInput,
  ProviderAuthState,
  ProviderInstallCancelInput,
  ProviderInstallState,
  ProviderSetupError,
  ProviderSetupInput
} from "./providerSetup.ts"
import {
  ProviderConsumeResetCreditInput,
  ProviderConsumeResetCreditResult,
  UsageLimitSourceError
} from "./providerUsage.ts"

const signIn = {
  payload: ProviderSetupInput,
  success: ProviderAuthState,
  errors: [ProviderSetupError]
} as const
const install = {
  payload: ProviderSetupInput,
  success: ProviderInstallState,
  errors: [ProviderSetupError]
} as const

export const ProviderRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.providerUploadFeedback, {
    payload: ProviderUploadFeedbackInput,
    success: ProviderUploadFeedbackResult,
    errors: [ProviderUploadFeedbackError]
  }),
  declareRequest(WS_METHODS.providerConsumeResetCredit, {
    payload: ProviderConsumeResetCreditInput,
    success: ProviderConsumeResetCreditResult,
    errors: [ProviderSetupError, UsageLimitSourceError]
  }),
  declareRequest(WS_METHODS.providerAuthStart, signIn),
  declareRequest(WS_METHODS.providerAuthComplete, { ...signIn, payload: ProviderAuthCompleteInput }),
  declareRequest(WS_METHODS.providerAuthCancel, { ...signIn, payload: ProviderAuthCancelInput }),
  declareRequest(WS_METHODS.providerAuthLogout, signIn),
  declareStream(WS_METHODS.providerAuthSubscribe, signIn),
  declareRequest(WS_METHODS.providerInstallStart, install),
  declareRequest(WS_METHODS.providerInstallCancel, { ...install, payload: ProviderInstallCancelInput }),
  declareStream(WS_METHODS.providerInstallSubscribe, install),
  declareRequest(WS_METHODS.providerInstallRemove, install)
)
