import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import {
  TerminalAttachInput,
  TerminalAttachStreamEvent,
  TerminalClearInput,
  TerminalCloseInput,
  TerminalEvent,
  TerminalMetadataStreamEvent,
  TerminalOpenInput,
  TerminalResizeInput,
  TerminalRestartInput,
  TerminalSessionSnapshot,
  TerminalWriteInput
} from "./terminal.ts"
import { TerminalError } from "./terminalErrors.ts"

const errors = [TerminalError] as const

export const TerminalRpcs = RpcGroup.make(
  declareRequest(WS_METHODS.terminalOpen, {
    payload: TerminalOpenInput,
    success: TerminalSessionSnapshot,
    errors
  }),
  declareStream(WS_METHODS.terminalAttach, {
    payload: TerminalAttachInput,
    success: TerminalAttachStreamEvent,
    errors
  }),
  declareRequest(WS_METHODS.terminalWrite, { payload: TerminalWriteInput, errors }),
  declareRequest(WS_METHODS.terminalResize, { payload: TerminalResizeInput, errors }),
  declareRequest(WS_METHODS.terminalClear, { payload: TerminalClearInput, errors }),
  declareRequest(WS_METHODS.terminalRestart, {
    payload: TerminalRestartInput,
    success: TerminalSessionSnapshot,
    errors
  }),
  declareRequest(WS_METHODS.terminalClose, { payload: TerminalCloseInput, errors }),
  declareStream(WS_METHODS.subscribeTerminalEvents, { success: TerminalEvent }),
  declareStream(WS_METHODS.subscribeTerminalMetadata, { success: TerminalMetadataStreamEvent })
)
