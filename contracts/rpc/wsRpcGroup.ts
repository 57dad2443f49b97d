import * as RpcGroup from "effect/rpc/RpcGroup"
import { DeviceRpcs } from "../devices/deviceRpcs.ts"
import { AccessRpcs } from "../environment/accessRpcs.ts"
import { BackgroundActivityRpcs } from "../environment/backgroundActivityRpcs.ts"
import { OrchestrationRpcs } from "../orchestration/orchestrationRpcs.ts"
import { PreviewRpcs } from "../preview/previewRpcs.ts"
import { ProductRpcs } from "../product/productRpcs.ts"
import { ProviderRpcs } from "../providers/providerRpcs.ts"
import { ServerDiagnosticsRpcs, ServerRpcs } from "../server/serverRpcs.ts"
import { PullRequestRpcs, SourceControlRpcs, VersionControlRpcs } from "../sourceControl/sourceControlRpcs.ts"
import { TerminalRpcs } from "../workspace/terminalRpcs.ts"
import { WorkspaceRpcs } from "../workspace/workspaceRpcs.ts"

/** Everything that can be asked of a computer over its socket. */
export const WsRpcGroup = RpcGroup.make().merge(
  OrchestrationRpcs,
  ServerRpcs,
  ServerDiagnosticsRpcs,
  AccessRpcs,
  BackgroundActivityRpcs,
  ProviderRpcs,
  WorkspaceRpcs,
  TerminalRpcs,
  PreviewRpcs,
  DeviceRpcs,
  VersionControlRpcs,
  SourceControlRpcs,
  PullRequestRpcs,
  ProductRpcs
)
