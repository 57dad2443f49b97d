import * as RpcGroup from "effect/rpc/RpcGroup"
import { declareRequest, declareStream } from "../rpc/declare.ts"
import {
  ORCHESTRATION_WS_METHODS as METHODS,
  OrchestrationDispatchCommandError,
  OrchestrationGetFullThreadDiffError,
  OrchestrationGetSnapshotError,
  OrchestrationGetTurnDiffError,
  OrchestrationGetWorkflowScriptError,
  OrchestrationRpcSchemas as Schemas,
  OrchestrationSearchThreadsError
} from "./orchestrationMethods.ts"

export const OrchestrationRpcs = RpcGroup.make(
  declareRequest(METHODS.dispatchCommand, {
    payload: Schemas.dispatchCommand.input,
    success: Schemas.dispatchCommand.output,
    errors: [OrchestrationDispatchCommandError]
  }),
  declareRequest(METHODS.getWorkflowScript, {
    payload: Schemas.getWorkflowScript.input,
    success: Schemas.getWorkflowScript.output,
    errors: [OrchestrationGetWorkflowScriptError]
  }),
  declareRequest(METHODS.getTurnDiff, {
    payload: Schemas.getTurnDiff.input,
    success: Schemas.getTurnDiff.output,
    errors: [OrchestrationGetTurnDiffError]
  }),
  declareRequest(METHODS.getFullThreadDiff, {
    payload: Schemas.getFullThreadDiff.input,
    success: Schemas.getFullThreadDiff.output,
    errors: [OrchestrationGetFullThreadDiffError]
  }),
  declareRequest(METHODS.searchThreads, {
    payload: Schemas.searchThreads.input,
    success: Schemas.searchThreads.output,
    errors: [OrchestrationSearchThreadsError]
  }),
  declareRequest(METHODS.getArchivedShellSnapshot, {
    payload: Schemas.getArchivedShellSnapshot.input,
    success: Schemas.getArchivedShellSnapshot.output,
    errors: [OrchestrationGetSnapshotError]
  }),
  declareStream(METHODS.subscribeShell, {
    payload: Schemas.subscribeShell.input,
    success: Schemas.subscribeShell.output,
    errors: [OrchestrationGetSnapshotError]
  }),
  declareStream(METHODS.subscribeThread, {
    payload: Schemas.subscribeThread.input,
    success: Schemas.subscribeThread.output,
    errors: [OrchestrationGetSnapshotError]
  })
)
