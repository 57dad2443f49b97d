import { type ReactNode, useEffect, useState } from "react"
import { View } from "react-native"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { useWorkspaceState } from "../../connection/computers/environments"
import { ConnectionStatus, type ConnectionStatusProps } from "./ConnectionStatus"
import { targetedConnectionStatusPresentation } from "./workspaceConnectionStatus"

/** Shorter interruptions are not shown. */
const WORTH_TELLING_MS = 800

const useHasLasted = (is: boolean): boolean => {
  const [hasLasted, setHasLasted] = useState(false)
  if (!is && hasLasted) setHasLasted(false)
  useEffect(() => {
    if (!is) return undefined
    const timer = setTimeout(() => setHasLasted(true), WORTH_TELLING_MS)
    return () => clearTimeout(timer)
  }, [is])
  return is && hasLasted
}

/** What stands in place of the status while all is well. */
type WhileConnected =
  | { readonly brand: ReactNode; readonly hideBrandWhenConnected?: false }
  | { readonly brand?: never; readonly hideBrandWhenConnected: true }

type WorkspaceConnectionTitleProps = ConnectionStatusProps &
  WhileConnected & {
    /** Where the message that is being written will go: only that computer counts. Without it, all of them do. */
    readonly target?: HomeConversationTarget
    /** Takes all the room that its row has left. */
    readonly grow?: boolean
  }

/** The brand, or what is wrong with the connections; that leads to the computers. */
export function WorkspaceConnectionTitle({
  brand,
  grow = false,
  hideBrandWhenConnected,
  target,
  ...status
}: WorkspaceConnectionTitleProps) {
  const { environments, state } = useWorkspaceState()
  const presentation = targetedConnectionStatusPresentation(state, environments, target)
  const isShown = useHasLasted(presentation !== null)
  const whileConnected = hideBrandWhenConnected ? null : brand
  const title =
    presentation !== null && isShown ? (
      <ConnectionStatus {...status} presentation={presentation} />
    ) : (
      whileConnected
    )
  return grow ? <View className="min-w-0 flex-1 flex-row items-center">{title}</View> : title
}
