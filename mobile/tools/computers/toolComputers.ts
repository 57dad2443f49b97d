import { BEING_CONNECTED, PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import {
  absenceOf,
  isBeingConnected,
  type TabEnvironment,
  tabEnvironmentsAtom,
  useTabEnvironments
} from "../../connection/computers/tabEnvironments"
import { useIsPhoneOffline } from "../../connection/environmentCatalog"
import { serverEnvironment } from "../../connection/environmentServers"

export interface ToolComputer extends TabEnvironment {
  readonly online: boolean
  readonly supported: boolean
  /** True if the computer has said what it can do, and this work is not part of it. False if it has not said anything yet. */
  readonly isOld: boolean
}

/** The lawyer's computers, with whether each knows the work that a tool wants done. */
export const toolComputersAtom = (
  tool: string,
  isSupported: (capabilities: ExecutionEnvironmentCapabilities | undefined) => boolean
) =>
  Atom.make((get): ReadonlyArray<ToolComputer> => {
    const { environments } = get(tabEnvironmentsAtom)
    return environments.map((computer) => {
      const config = get(serverEnvironment.configValueAtom(computer.environmentId))
      const supported = isSupported(config?.environment.capabilities)
      return {
        ...computer,
        online: computer.connectionState === "connected",
        supported,
        isOld: config !== null && !supported
      }
    })
  }).pipe(Atom.withLabel(`mobile:tool-computers:${tool}`))

/** Whether a computer can be given work right now. */
export const isUsable = ({ online, supported }: ToolComputer): boolean => online && supported

/**
 * Whether a computer may be usable in a moment: it is being connected, or has been just now and has yet to say what it can do. One
 * that was too old when it was last connected is not waited for.
 */
const isUsableSoon = ({ isComing = false, isOld, online, supported }: ToolComputer): boolean =>
  !isOld && (isComing || (online && !supported))

/**
 * The computers to choose from for new work, and the one that gets it: the wanted one, or the first. If the wanted one has the
 * case, and is only being connected, it is waited for: what another computer gets or makes could not go into that case.
 */
export const computersForWork = (
  computers: ReadonlyArray<ToolComputer>,
  wantedId: string | null,
  caseOn: string | null
): { readonly active: ToolComputer | null; readonly offered: ReadonlyArray<ToolComputer> } => {
  const wanted = computers.find(
    (each) =>
      each.environmentId === wantedId && (isUsable(each) || (wantedId === caseOn && isUsableSoon(each)))
  )
  const offered = computers.filter((each) => each === wanted || isUsable(each))
  return { active: wanted ?? offered[0] ?? null, offered }
}

/**
 * The computer that goes on with papers that were left on the phone: the one that has their case. `otherwise` takes its place
 * while it is away, but not while it is just being connected.
 */
export const computerToGoOn = (
  ofCase: { readonly environmentId: string } | null | undefined,
  computers: ReadonlyArray<ToolComputer>,
  otherwise: ToolComputer | null
): ToolComputer | null => {
  const own = computers.find(({ environmentId }) => environmentId === ofCase?.environmentId)
  if (own === undefined || isUsable(own)) return own ?? otherwise
  return isUsableSoon(own) ? null : otherwise
}

interface Surroundings {
  readonly isPhoneOffline: boolean
  /** True while the phone is still looking up which computers it knows. */
  readonly isBeingRead?: boolean | undefined
}

/** Why no computer can be given that work. Null where one can. */
export const whyNoComputer = (
  computers: ReadonlyArray<ToolComputer>,
  work: string,
  { isBeingRead = false, isPhoneOffline }: Surroundings
): string | null => {
  if (computers.some(isUsable)) return null
  const able = computers.filter(({ isOld }) => !isOld)
  if (isBeingRead || isBeingConnected(able) || able.some(({ online }) => online)) return BEING_CONNECTED
  if (computers.length === 0) return "还没有连接电脑，先在设置里配对电脑。"
  if (able.length === 0) return "这台电脑的梧岚版本太旧，请先更新"
  if (isPhoneOffline) return `${PHONE_OFFLINE}，连上后才能${work}。`
  // Such a computer is on, but the phone does not connect to it again before the lawyer says so.
  const takenOver = able.find(({ isTakenOver }) => isTakenOver)
  if (takenOver !== undefined) {
    const name = computers.length > 1 ? `「${takenOver.label}」` : "电脑"
    return `${name}${absenceOf(takenOver)}，在「我的」里切换到这部手机后才能${work}。`
  }
  const away = able.length < computers.length ? `「${able.map(({ label }) => label).join("、")}」` : "电脑"
  return `${away}不在线，连上后才能${work}。`
}

export const useWhyNoComputer = (computers: ReadonlyArray<ToolComputer>, work: string): string | null => {
  const isPhoneOffline = useIsPhoneOffline()
  const { isBeingRead } = useTabEnvironments()
  return whyNoComputer(computers, work, { isBeingRead, isPhoneOffline })
}
