import { createEnvironmentRpcQueryAtomFamily } from "@quarnix/client-runtime/state/environmentCells"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"

/** The folders of a computer, as far as it lets phones look. */
export const filesystemEnvironment = {
  browse: createEnvironmentRpcQueryAtomFamily(connectionAtomRuntime, {
    label: "environment-data:filesystem:browse",
    tag: WS_METHODS.filesystemBrowse
  })
}
