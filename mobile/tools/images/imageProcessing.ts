import { createEnvironmentRpcCommand } from "@quarnix/client-runtime/state/environmentCells"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Predicate from "effect/Predicate"
import { useEffect, useState, useSyncExternalStore } from "react"
import { asking } from "../../connection/asking"
import { serverEnvironment } from "../../connection/environmentServers"
import { connectionAtomRuntime } from "../../connection/runtime/connectionRuntime"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { uploadRoadTo } from "../../outbox/attachments/uploadRoads"
import { userFacingErrorText } from "../../theme/errorTexts"
import { createImageBatch } from "./imageBatch"

const prepare = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-images:prepare",
  tag: WS_METHODS.veskoraImagesPrepare
})
const exportPdf = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-images:export",
  tag: WS_METHODS.veskoraImagesExport
})
const release = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-images:release",
  tag: WS_METHODS.veskoraImagesRelease
})
const progress = createEnvironmentRpcCommand(connectionAtomRuntime, {
  label: "environment-command:veskora-images:progress",
  tag: WS_METHODS.veskoraImagesProgress
})

/** The computer's own words where it has any. */
export const imageErrorMessage = (error: unknown, fallback = "操作没有成功，请稍后再试"): string =>
  Predicate.isTagged(error, "VeskoraImageError") &&
  Predicate.hasProperty(error, "message") &&
  typeof error.message === "string" &&
  error.message.trim() !== ""
    ? error.message
    : userFacingErrorText(error, fallback)

const roadTo = (environmentId: EnvironmentId) =>
  uploadRoadTo(
    environmentId,
    appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities ?? {}
  )

const ignored = () => undefined

export const imageBatch = createImageBatch({
  upload: async (environmentId, attachment, signal, onProgress) =>
    (await roadTo(environmentId).send(attachment, signal, onProgress)).id,
  forgetUpload: (environmentId, uploadedId) => void roadTo(environmentId).forget(uploadedId).catch(ignored),
  forgetCopies: (attachments) => scheduleUnusedComposerAttachmentCleanup(attachments),
  prepare: async (environmentId, sources) => (await asking(environmentId, prepare)({ sources })).items,
  release: (environmentId, sourceIds) =>
    void asking(environmentId, release)(sourceIds === undefined ? {} : { sourceIds }).catch(ignored),
  exportPdf: (environmentId, wanted) => asking(environmentId, exportPdf)(wanted),
  errorText: imageErrorMessage
})

export const useImageBatch = () => useSyncExternalStore(imageBatch.subscribe, imageBatch.get)

export interface ExportProgress {
  readonly done: number
  readonly total: number
}

const POLL_MS = 500

/** How far the computer is with the pages. Null until it says so; some never do. */
export const useExportProgress = (
  environmentId: EnvironmentId | null,
  isAsked: boolean
): ExportProgress | null => {
  const [known, setKnown] = useState<ExportProgress | null>(null)
  useEffect(() => {
    if (environmentId === null || !isAsked) return
    let timer: ReturnType<typeof setTimeout>
    let isOver = false
    const ask = async () => {
      try {
        const { done, total } = await asking(environmentId, progress)({})
        if (isOver) return
        setKnown({ done, total })
        timer = setTimeout(() => void ask(), POLL_MS)
      } catch {
        // The last that it said stays.
      }
    }
    void ask()
    return () => {
      isOver = true
      clearTimeout(timer)
      setKnown(null)
    }
  }, [environmentId, isAsked])
  return known
}
