import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import {
  isAtomCommandInterrupted,
  squashAtomCommandFailure
} from "@quarnix/client-runtime/state/commandResult"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Predicate from "effect/Predicate"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { environmentServerConfigsAtom, serverEnvironment } from "../connection/environmentServers"
import { onceAtATime } from "../connection/underWay"
import { appState } from "../platform/device/appState"
import { showAlert } from "../platform/screen/alerts"

/** Models come and go at the computer, which tells nobody. */
const MODEL_CATALOG_AUTO_REFRESH_INTERVAL_MS = 120_000

const FAILURES: Readonly<Record<string, string>> = {
  EnvironmentRpcUnavailableError: "电脑未连接，暂时无法刷新模型。",
  EnvironmentNotRegisteredError: "电脑未连接，暂时无法刷新模型。",
  TimeoutError: "电脑没有及时响应，请确认电脑在线后再试。"
}

/** Why the models could not be read anew, or null when there is nothing to say. */
const modelCatalogRefreshError = (result: AsyncResult.AsyncResult<unknown, unknown>): string | null => {
  if (!AsyncResult.isFailure(result) || isAtomCommandInterrupted(result)) return null
  const error = squashAtomCommandFailure(result)
  const tag = Predicate.hasProperty(error, "_tag") && typeof error._tag === "string" ? error._tag : ""
  return FAILURES[tag] ?? "刷新模型失败，请稍后再试。"
}

const refresh = (environmentId: EnvironmentId) =>
  runAtomCommand(
    appAtomRegistry,
    serverEnvironment.refreshServerConfig,
    { environmentId, input: {} },
    { reportFailure: false }
  )

/** Names the refresh of a computer's models, to ask whether it is under way. */
export const modelRefreshName = (environmentId: EnvironmentId | null): string =>
  `refresh-models:${environmentId}`

export const refreshModelCatalog = async (
  environmentId: EnvironmentId | null,
  { silent = false }: { readonly silent?: boolean } = {}
): Promise<void> => {
  if (environmentId === null) return
  const result = await onceAtATime(modelRefreshName(environmentId), () => refresh(environmentId))
  const failure = result && modelCatalogRefreshError(result)
  if (failure !== null && !silent) showAlert("无法刷新模型", failure)
}

/** Keeps the models of all computers up to date while the app is in the foreground. Call the result to stop. */
export const followModelCatalogs = (): (() => void) => {
  let timer: ReturnType<typeof setInterval> | undefined
  const refreshAll = () => {
    for (const environmentId of appAtomRegistry.get(environmentServerConfigsAtom).keys()) {
      void refresh(environmentId)
    }
  }
  const follow = () => {
    clearInterval(timer)
    timer =
      appState.current() === "active"
        ? setInterval(refreshAll, MODEL_CATALOG_AUTO_REFRESH_INTERVAL_MS)
        : undefined
  }
  const unsubscribe = appState.subscribe(() => {
    if (appState.current() === "active" && timer === undefined) refreshAll()
    follow()
  })
  follow()
  return () => {
    unsubscribe()
    clearInterval(timer)
  }
}
