import type { AuthStepState } from "../../theme/auth/authStepLabel"
import type { RelayPairingPhase } from "./relayPairingRun"

export const PAIRING_HINT = "电脑上的梧岚要开着，并登录同一个账号"

export const PAIRING_STEP_TITLES = ["连接梧岚服务器", "等电脑上点允许", "保存这台电脑"] as const

const STATES: Readonly<
  Record<RelayPairingPhase["phase"], readonly [AuthStepState, AuthStepState, AuthStepState]>
> = {
  connecting: ["active", "pending", "pending"],
  confirming: ["done", "active", "pending"],
  registering: ["done", "done", "active"],
  succeeded: ["done", "done", "done"],
  failed: ["pending", "pending", "pending"]
}

/** How far the three steps are. */
export const pairingSteps = (phase: RelayPairingPhase["phase"]) => STATES[phase]

/** Six digits are easier to compare in two groups. */
export const formatPairingSas = (sas: string): string => sas.replace(/^(\d{3})(\d{3})$/, "$1 · $2")

export const secondsLeft = (deadlineMs: number, now: number): number =>
  Math.max(0, Math.ceil((deadlineMs - now) / 1000))
