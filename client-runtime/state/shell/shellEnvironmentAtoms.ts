import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { type ConnectionRuntime, createEnvironmentRpcCommand } from "../environmentCells.ts"

/** What the app can have a computer do with its own programs. */
export const createShellEnvironmentAtoms = <R, ER>(runtime: ConnectionRuntime<R, ER>) => ({
  openInEditor: createEnvironmentRpcCommand(runtime, {
    label: "environment-data:shell:open-in-editor",
    tag: WS_METHODS.shellOpenInEditor
  })
})
