import type {
  ExecutionEnvironmentCapabilities,
  VeskoraVoiceTranscribeCapability
} from "@quarnix/contracts/environment/environmentDescriptor"
import { whyAway } from "../../connection/away"

type Capabilities = ExecutionEnvironmentCapabilities | undefined

/** What one computer can do with what is captured. */
export interface CaptureTarget {
  readonly environmentId: string
  readonly connected: boolean
  /** True if the computer takes to-dos and dates, now or later. */
  readonly capture: boolean
  /** True if the computer files notes. */
  readonly notes: boolean
  /** True if the computer writes down what is spoken. */
  readonly voice: boolean
  /** True if the computer looks in its mailbox for what was decided while it was away. */
  readonly offlineSync: boolean
  /** The longest and the largest recording that it takes. */
  readonly voiceLimits: Pick<VeskoraVoiceTranscribeCapability, "maxAudioBytes" | "maxDurationMs"> | null
}

export const supportsCapture = (capabilities: Capabilities): boolean =>
  (capabilities?.veskoraCapture?.version ?? 0) >= 1

export const supportsVoice = (capabilities: Capabilities): boolean =>
  (capabilities?.veskoraVoiceTranscribe?.version ?? 0) >= 1

export interface CaptureNeeds {
  /** The computer has to write down what is spoken, and to file that. */
  readonly voice?: boolean
  /** The computer has to file a written note. */
  readonly notes?: boolean
  readonly connected?: boolean
  /** A computer that takes commands from its mailbox counts as connected. */
  readonly allowOfflineSync?: boolean
}

const fits = (
  target: CaptureTarget,
  { allowOfflineSync = false, connected = false, notes = false, voice = false }: CaptureNeeds
): boolean =>
  target.capture &&
  (!voice || (target.voice && target.notes)) &&
  (!notes || target.notes) &&
  (!connected || target.connected || (allowOfflineSync && target.offlineSync))

/** The given computer, if it can do what is needed. Without one, the first that can, connected ones first. */
export const pickCaptureTarget = (
  targets: ReadonlyArray<CaptureTarget>,
  environmentId: string | null,
  needs: CaptureNeeds
): CaptureTarget | null => {
  const fitting = targets.filter(
    (target) => (!environmentId || target.environmentId === environmentId) && fits(target, needs)
  )
  return fitting.find(({ connected }) => connected) ?? fitting[0] ?? null
}

const isHere = (targets: ReadonlyArray<CaptureTarget>, environmentId: string | null): boolean =>
  targets.some((target) => target.connected && (!environmentId || target.environmentId === environmentId))

/** The reason to show when `pickCaptureTarget` finds none. */
export const whyNoTarget = (targets: ReadonlyArray<CaptureTarget>, environmentId: string | null): string =>
  isHere(targets, environmentId) ? "连着的电脑不支持从手机加日程，先在电脑上更新梧岚" : whyAway()

/** Why there is no target, in the few words that a menu has room for. Null if there is one. */
export const captureObstacle = (
  targets: ReadonlyArray<CaptureTarget>,
  environmentId: string | null,
  needs: CaptureNeeds
): string | null => {
  if (pickCaptureTarget(targets, environmentId, needs) !== null) return null
  const isAway = pickCaptureTarget(targets, environmentId, { ...needs, connected: false }) !== null
  return isHere(targets, environmentId) && !isAway ? "先在电脑上更新梧岚" : "连上电脑才能用"
}

/** The longest voice note. */
export const CAPTURE_MAX_DURATION_MS = 300_000

/** The limits that hold for every computer to which the note may go: a longer or larger recording would be refused, and lost. */
export const recordingLimits = (
  targets: ReadonlyArray<CaptureTarget>,
  environmentId: string | null
): { readonly maxDurationMs: number; readonly maxBytes: number | undefined } => {
  const limits = targets.flatMap((target) =>
    target.voiceLimits && (!environmentId || target.environmentId === environmentId)
      ? [target.voiceLimits]
      : []
  )
  return {
    maxDurationMs: Math.min(CAPTURE_MAX_DURATION_MS, ...limits.map(({ maxDurationMs }) => maxDurationMs)),
    maxBytes: limits.length === 0 ? undefined : Math.min(...limits.map(({ maxAudioBytes }) => maxAudioBytes))
  }
}
