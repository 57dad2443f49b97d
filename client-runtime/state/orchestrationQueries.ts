import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { type ConnectionRuntime, createEnvironmentRpcQueryAtomFamily } from "./environmentCells.ts"

/** What the app can ask a computer about its conversations, besides what the computer streams. */
export const createOrchestrationEnvironmentAtoms = <R, ER>(runtime: ConnectionRuntime<R, ER>) => ({
  turnDiff: createEnvironmentRpcQueryAtomFamily(runtime, {
    label: "environment-data:orchestration:turn-diff",
    tag: ORCHESTRATION_WS_METHODS.getTurnDiff
  }),
  workflowScript: createEnvironmentRpcQueryAtomFamily(runtime, {
    label: "environment-data:orchestration:workflow-script",
    tag: ORCHESTRATION_WS_METHODS.getWorkflowScript,
    staleTimeMs: 300_000
  }),
  fullThreadDiff: createEnvironmentRpcQueryAtomFamily(runtime, {
    label: "environment-data:orchestration:full-thread-diff",
    tag: ORCHESTRATION_WS_METHODS.getFullThreadDiff
  }),
  threadSearch: createEnvironmentRpcQueryAtomFamily(runtime, {
    label: "environment-data:orchestration:thread-search",
    tag: ORCHESTRATION_WS_METHODS.searchThreads,
    idleTtlMs: 60_000
  }),
  archivedShellSnapshot: createEnvironmentRpcQueryAtomFamily(runtime, {
    label: "environment-data:orchestration:archived-shell-snapshot",
    tag: ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot
  })
})
