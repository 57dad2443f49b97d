import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { asking } from "../../../connection/asking"
import { connectionAtomRuntime } from "../../../connection/runtime/connectionRuntime"
import { showAlert } from "../../../platform/screen/alerts"
import { reviewErrorMessage } from "./reviewErrorMessage"

const list = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:list",
  tag: WS_METHODS.veskoraReviewList
})
const start = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:start",
  tag: WS_METHODS.veskoraReviewStart
})
const get = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:get",
  tag: WS_METHODS.veskoraReviewGet
})
const confirm = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:confirm",
  tag: WS_METHODS.veskoraReviewConfirm
})
const decide = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:decide",
  tag: WS_METHODS.veskoraReviewDecide
})
const retry = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:retry",
  tag: WS_METHODS.veskoraReviewRetry
})
const opinion = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-review:opinion",
  tag: WS_METHODS.veskoraReviewOpinion
})

/** What one computer does about contracts. Each call rejects with the computer's own error. */
export const veskoraContractReviewRpc = (environmentId: EnvironmentId) => ({
  list: asking(environmentId, list),
  start: asking(environmentId, start),
  get: asking(environmentId, get),
  confirm: asking(environmentId, confirm),
  decide: asking(environmentId, decide),
  retry: asking(environmentId, retry),
  opinion: asking(environmentId, opinion)
})

export const tellReviewFailure = (title: string, error: unknown): void =>
  showAlert(title, reviewErrorMessage(error), [{ text: "知道了" }])
