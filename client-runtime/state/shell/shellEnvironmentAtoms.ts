import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { type ConnectionRuntime, createEnvironmentRpcCommand } from "../environmentCells.ts"

/** What a computer does with its own programs. */
export const createShellEnvironmentAtoms = <R, ER>(runtime: ConnectionRuntime<R, ER>) => ({
  openInEditor: createEnvironmentRpcCommand(runtime, {
    label: "environment-data:shell:open-in-editor",
    tag: WS_METHODS.shellOpenInEditor
  })
})
