import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import type { DraftComposerAttachment } from "./draftAttachment"

/** How far an attachment is on its way to its computer, while its message is still being written. */
export type AttachmentUploadState =
  | { readonly status: "uploading"; readonly progress: number }
  /** The computer is reading it. */
  | { readonly status: "processing" }
  | { readonly status: "failed"; readonly reason: string }
  | { readonly status: "ready" }

export type AttachmentUploadStates = ReadonlyMap<string, AttachmentUploadState>

export interface AttachmentUpload {
  readonly environmentId: EnvironmentId
  readonly attachment: DraftComposerAttachment
}

export const composerAttachmentUploadKey = (environmentId: EnvironmentId, attachmentId: string): string =>
  `${environmentId}:${attachmentId}`

const keyOf = ({ attachment, environmentId }: AttachmentUpload) =>
  composerAttachmentUploadKey(environmentId, attachment.id)

/**
 * How many files are uploaded to one computer at a time. Each computer has its own limit, so that one that has fallen asleep does
 * not block the others.
 */
const MOST_AT_ONCE = 3
/** Progress is rounded to this many steps, so that a screen is not drawn again for every packet. */
const PROGRESS_STEPS = 20

const WAITING: AttachmentUploadState = { status: "uploading", progress: 0 }

const areSame = (a: AttachmentUploadState | undefined, b: AttachmentUploadState | undefined) =>
  JSON.stringify(a) === JSON.stringify(b)

export interface UploadProgress {
  readonly signal: AbortSignal
  readonly onProgress: (fraction: number) => void
  readonly onProcessing: () => void
}

interface UploadQueueOptions {
  readonly onChange: (states: AttachmentUploadStates) => void
  /** Resolves to false if no draft contains the attachment any more. */
  readonly upload: (upload: AttachmentUpload, progress: UploadProgress) => Promise<boolean>
  /** Called with the reason if an upload fails again after the user has retried it. */
  readonly onFailedAgain: (reason: string) => void
}

/**
 * Uploads the attachments of drafts, a few at a time. An upload that is no longer wanted is aborted, and what it still
 * reports is ignored.
 */
export const createComposerAttachmentUploadQueue = ({
  onChange,
  onFailedAgain,
  upload
}: UploadQueueOptions) => {
  let wanted = new Map<string, AttachmentUpload>()
  let states: AttachmentUploadStates = new Map()
  const running = new Map<string, AbortController>()
  const triedAgain = new Set<string>()
  let isDisposed = false

  const set = (key: string, state: AttachmentUploadState | undefined) => {
    if (areSame(states.get(key), state)) return
    const next = new Map(states)
    if (state === undefined) next.delete(key)
    else next.set(key, state)
    states = next
    onChange(states)
  }

  const run = async (key: string, job: AttachmentUpload) => {
    const controller = new AbortController()
    const { signal } = controller
    running.set(key, controller)
    const isTriedAgain = triedAgain.delete(key)
    const say = (state: AttachmentUploadState | undefined) => {
      if (!signal.aborted) set(key, state)
    }
    say(WAITING)
    try {
      const isReady = await upload(job, {
        signal,
        onProgress: (fraction) => {
          const progress = Math.floor(Math.min(1, Math.max(0, fraction)) * PROGRESS_STEPS) / PROGRESS_STEPS
          say({ status: "uploading", progress })
        },
        onProcessing: () => say({ status: "processing" })
      })
      if (!isReady && !signal.aborted) wanted.delete(key)
      say(isReady ? { status: "ready" } : undefined)
    } catch (error) {
      const reason = userFacingErrorText(error, "上传失败，请点击重试。")
      say({ status: "failed", reason })
      if (isTriedAgain && !signal.aborted) onFailedAgain(reason)
    } finally {
      if (running.get(key) === controller) running.delete(key)
      pump()
    }
  }

  const isBusy = (environmentId: EnvironmentId) =>
    [...wanted].filter(([key, job]) => job.environmentId === environmentId && running.has(key)).length >=
    MOST_AT_ONCE

  function pump(): void {
    for (const [key, job] of wanted) {
      const status = states.get(key)?.status
      if (running.has(key) || status === "ready" || status === "failed") continue
      if (!isBusy(job.environmentId)) void run(key, job)
    }
  }

  return {
    /**
     * Sets the attachments that should be on their computers. Starts missing uploads, and aborts those that are no longer wanted.
     */
    sync: (uploads: ReadonlyArray<AttachmentUpload>): void => {
      if (isDisposed) return
      wanted = new Map(uploads.map((job) => [keyOf(job), job]))
      for (const [key, controller] of running) {
        if (wanted.has(key)) continue
        controller.abort()
        running.delete(key)
      }
      for (const key of states.keys()) if (!wanted.has(key)) set(key, undefined)
      for (const key of wanted.keys()) if (!states.has(key)) set(key, WAITING)
      pump()
    },
    retry: (environmentId: EnvironmentId, attachmentId: string): void => {
      const key = composerAttachmentUploadKey(environmentId, attachmentId)
      if (states.get(key)?.status !== "failed") return
      triedAgain.add(key)
      set(key, WAITING)
      pump()
    },
    dispose: (): void => {
      isDisposed = true
      wanted = new Map()
      for (const controller of running.values()) controller.abort()
      states = new Map()
      onChange(states)
    }
  }
}
