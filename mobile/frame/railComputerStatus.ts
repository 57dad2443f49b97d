import { BEING_CONNECTED, WAITS_FOR_NETWORK } from "@quarnix/client-runtime/connection/presentation"
import { absenceOf, isBeingConnected, type TabEnvironments } from "../connection/computers/tabEnvironments"

/** The state of the first connected computer, or else of the first one, such as "电脑1 在线". */
export const railComputerStatus = ({ environments: computers, isBeingRead }: TabEnvironments): string => {
  const connected = computers.find(({ connectionState }) => connectionState === "connected")
  const [computer = connected] = connected ? [connected] : computers
  if (computer === undefined) return isBeingRead ? BEING_CONNECTED : "还没连电脑"
  if (computer.connectionState === "offline") return WAITS_FOR_NETWORK
  if (isBeingConnected(computers)) return BEING_CONNECTED
  return `${computer.label || "电脑"} ${connected ? "在线" : absenceOf(computer)}`
}
