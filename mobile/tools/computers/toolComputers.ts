import { BEING_CONNECTED, PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import {
  type TabEnvironment,
  tabEnvironmentsAtom,
  useTabEnvironments
} from "../../connection/computers/tabEnvironments"
import { isBeingConnected } from "../../connection/computers/workspaceState"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { serverEnvironment } from "../../connection/environmentServers"

export interface ToolComputer extends TabEnvironment {
  readonly online: boolean
  readonly supported: boolean
}

/** The lawyer's computers, with whether each knows the work that a tool wants done. */
export const toolComputersAtom = (
  tool: string,
  isSupported: (capabilities: ExecutionEnvironmentCapabilities | undefined) => boolean
) =>
  Atom.make((get): ReadonlyArray<ToolComputer> => {
    const { environments, hiddenEnvironmentIds } = get(tabEnvironmentsAtom)
    return environments
      .filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
      .map((computer) => ({
        ...computer,
        online: computer.connectionState === "connected",
        supported: isSupported(
          get(serverEnvironment.configValueAtom(computer.environmentId))?.environment.capabilities
        )
      }))
  }).pipe(Atom.withLabel(`mobile:tool-computers:${tool}`))

/** Only these can be given work right now. */
export const isUsable = ({ online, supported }: ToolComputer): boolean => online && supported

/** Why no computer can be given that work. Null where one can. */
export const useWhyNoComputer = (computers: ReadonlyArray<ToolComputer>, work: string): string | null => {
  const isPhoneOffline = useIsPhoneOffline()
  const { isBeingRead } = useTabEnvironments()
  if (computers.some(isUsable)) return null
  if (isBeingRead || isBeingConnected(computers)) return BEING_CONNECTED
  if (computers.length === 0) return "还没有连接电脑，先在设置里配对电脑。"
  if (computers.some(({ online }) => online)) return "这台电脑的梧岚版本太旧，请先更新"
  return `${isPhoneOffline ? PHONE_OFFLINE : "电脑不在线"}，连上后才能${work}。`
}
