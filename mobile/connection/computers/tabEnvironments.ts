import { useAtomValue } from "@effect/atom-react/Hooks"
import { type ConnectionPresentation, isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { isCatalogReadyAtom, workspaceEnvironmentsAtom } from "./environments"

/** A computer in pickers, tabs and drawers. */
export interface TabEnvironment {
  readonly environmentId: EnvironmentId
  /** The computer's short name, for places that it shares with something else, such as a case. Never empty. */
  readonly label: string
  /** The computer's name where computers are listed, chosen or removed. */
  readonly fullName: string
  readonly connectionState: ConnectionPresentation["phase"]
  /** True while the computer is being connected and nothing has failed yet: nobody is told that it is away. */
  readonly isComing?: boolean
  /** True if another phone has taken the computer over. */
  readonly isTakenOver?: boolean
}

/** The words after the name of a computer that is not connected. One that another phone uses is on, and not called offline. */
export const absenceOf = ({
  connectionState,
  isTakenOver = false
}: Pick<TabEnvironment, "connectionState" | "isTakenOver">): string => {
  if (isTakenOver) return "正在被另一部手机使用"
  return connectionState === "error" ? "连接异常" : "离线"
}

/** Whether none of these computers is connected yet, but one will be in a moment. */
export const isBeingConnected = (
  computers: ReadonlyArray<Pick<TabEnvironment, "connectionState" | "isComing">>
): boolean =>
  computers.some(({ isComing }) => isComing) &&
  computers.every(({ connectionState }) => connectionState !== "connected")

export interface TabEnvironments {
  readonly environments: ReadonlyArray<TabEnvironment>
  /** True while the phone is still looking up which computers it knows. */
  readonly isBeingRead?: boolean
}

export const tabEnvironmentsAtom = Atom.make((get): TabEnvironments => {
  const computers = get(workspaceEnvironmentsAtom)
  return {
    isBeingRead: !get(isCatalogReadyAtom),
    environments: computers.map((computer) => {
      const { connectionBlockedReason, connectionError, connectionState, environmentId } = computer
      return {
        environmentId,
        label: computer.environmentLabel,
        fullName: computer.fullName,
        connectionState,
        isComing:
          connectionState !== "connected" &&
          isReachedSoon({ phase: connectionState, error: connectionError }),
        isTakenOver: connectionBlockedReason === "replaced"
      }
    })
  }
}).pipe(Atom.withLabel("mobile:tab-environments"))

export const useTabEnvironments = (): TabEnvironments => useAtomValue(tabEnvironmentsAtom)

/** Whether another phone has taken this computer over. The computer is at work all the same. */
export const useIsTakenOver = (environmentId: string): boolean =>
  useAtomValue(tabEnvironmentsAtom, ({ environments }) =>
    environments.some((each) => each.environmentId === environmentId && each.isTakenOver)
  )

/** What keeps this computer away, if anything does. */
export const useAbsence = (environmentId: EnvironmentId): string =>
  useAtomValue(tabEnvironmentsAtom, ({ environments }) =>
    absenceOf(
      environments.find((each) => each.environmentId === environmentId) ?? { connectionState: "available" }
    )
  )
