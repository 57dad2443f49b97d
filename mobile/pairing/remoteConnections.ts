import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import type { SavedRemoteConnection } from "../persistence/savedRemoteConnection"
import { showAlert } from "../platform/screen/alerts"
import { preferComputer } from "../connection/computers/computerPreferences"
import { useWorkspaceState } from "../connection/computers/environments"
import { pairingErrorCopy } from "./pairingErrorCopy"
import { readPairingUrl, stripRelayPairingMetadata } from "./pairingLink"
import type { EnvironmentRuntimeState } from "../connection/computers/remoteProjections"
import { remoteEnvironments, savedConnectionsByIdAtom } from "../connection/computers/savedConnections"
import { enqueueStaleComputerPrompt } from "./staleComputerPrompts"
import { useConnectionController } from "./useConnectionController"

// Both outlive the screen on which they came up.

/** The link that was scanned or typed last, until it has served. */
const pairingUrlAtom = Atom.make("").pipe(Atom.keepAlive, Atom.withLabel("mobile:connection-pairing-url"))

/** Why the last pairing failed, in the user's words. */
const pairingErrorAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:pending-connection-error")
)

export const setPendingConnectionError = (error: string | null): void =>
  appAtomRegistry.set(pairingErrorAtom, error)

const setPairingUrl = (link: string): void => appAtomRegistry.set(pairingUrlAtom, link)

/** A relay without the computer's id on it leads nowhere: the computer's own address is left. */
const withoutUselessRelay = (link: string): string => {
  const { did, relay } = readPairingUrl(link)
  if (relay === undefined || did !== undefined) return link
  showAlert("中继不可用", "二维码缺少电脑设备标识，已回退局域网直连。", [{ text: "知道了" }])
  return stripRelayPairingMetadata(link)
}

/** Every paired computer, and the state of all together. */
export const useRemoteConnectionStatus = () => {
  const { environments, state } = useWorkspaceState()
  const pairingError = useAtomValue(pairingErrorAtom)
  return {
    connectedEnvironments: environments,
    connectionState: state.connectionState,
    connectionError: pairingError ?? state.connectionError
  }
}

/** The paired computers, and all that the user can do with them. */
export const useRemoteConnections = () => {
  const status = useRemoteConnectionStatus()
  const controller = useConnectionController()
  const connectionPairingUrl = useAtomValue(pairingUrlAtom)

  /** Pairs the computer of the given link, else of the one being entered. Never rejects. */
  const onConnectPress = async (link = connectionPairingUrl) => {
    const pairingUrl = withoutUselessRelay(link)
    setPendingConnectionError(null)
    const result = await controller.connectPairingUrl(pairingUrl)
    if (AsyncResult.isFailure(result)) {
      const error = squashAtomCommandFailure(result)
      console.warn("[pairing] 配对失败", safeErrorLogAttributes(error))
      setPendingConnectionError(pairingErrorCopy(error))
    } else if (AsyncResult.isSuccess(result)) {
      setPairingUrl("")
      enqueueStaleComputerPrompt(result.value)
      preferComputer(result.value)
    }
    return result
  }

  const onRemoveEnvironmentPress = (environmentId: EnvironmentId) => {
    const computer = status.connectedEnvironments.find((other) => other.environmentId === environmentId)
    if (computer === undefined) return
    showAlert("移除电脑？", `将断开连接并从本机移除 ${computer.environmentLabel}。`, [
      { text: "取消", style: "cancel" },
      {
        text: "移除",
        style: "destructive",
        onPress: () => void controller.removeEnvironment(environmentId)
      }
    ])
  }

  return {
    ...status,
    connectionPairingUrl,
    pairingConnectionError: useAtomValue(pairingErrorAtom),
    connectedEnvironmentCount: status.connectedEnvironments.length,
    onChangeConnectionPairingUrl: setPairingUrl,
    onConnectPress,
    onReconnectEnvironment: controller.retryEnvironment,
    onUpdateEnvironment: controller.updateEnvironment,
    onRemoveEnvironmentPress
  }
}

export const useSavedRemoteConnections = () => ({
  isLoadingSavedConnection: useWorkspaceState().state.isLoadingConnections,
  savedConnectionsById: useAtomValue(savedConnectionsByIdAtom)
})

const noSavedConnectionAtom = Atom.make((): SavedRemoteConnection | null => null).pipe(
  Atom.withLabel("mobile:saved-connection:empty")
)

export const useSavedRemoteConnection = (environmentId: EnvironmentId | null): SavedRemoteConnection | null =>
  useAtomValue(
    environmentId === null ? noSavedConnectionAtom : remoteEnvironments.savedConnectionAtom(environmentId)
  )

const noRuntimeStateAtom = Atom.make((): EnvironmentRuntimeState | null => null).pipe(
  Atom.withLabel("mobile:environment-runtime-state:empty")
)

export const useRemoteEnvironmentRuntime = (
  environmentId: EnvironmentId | null
): EnvironmentRuntimeState | null =>
  useAtomValue(
    environmentId === null ? noRuntimeStateAtom : remoteEnvironments.runtimeStateAtom(environmentId)
  )
