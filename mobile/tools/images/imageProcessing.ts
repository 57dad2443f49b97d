import { LONG_WORK_LIMIT } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { useEffect, useState } from "react"
import { computerMethod } from "../../connection/computerMethod"
import { acrossBreaks } from "../../connection/computers/acrossBreaks"
import { serverEnvironment } from "../../connection/environmentServers"
import { scheduleUnusedComposerAttachmentCleanup } from "../../outbox/attachments/unusedAttachments"
import { uploadRoadTo } from "../../outbox/attachments/uploadRoads"
import { composerDrafts, composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { isOwnError } from "../computers/refusal"
import { toolErrorText } from "../computers/toolErrorText"
import { askForPdf } from "./askedPdf"
import type { ImageWork } from "./batch/imageWork"
import type { ExportProgress } from "./imageMaterials"
import { keysWithImages, withKept, withoutImages } from "./keptImages"

const prepare = computerMethod(WS_METHODS.veskoraImagesPrepare, LONG_WORK_LIMIT)
const release = computerMethod(WS_METHODS.veskoraImagesRelease)
const askProgress = computerMethod(WS_METHODS.veskoraImagesProgress)

const roadTo = (environmentId: EnvironmentId) =>
  uploadRoadTo(
    environmentId,
    appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities ?? {}
  )

const ignored = () => undefined

export const imageWork: ImageWork = {
  upload: async (environmentId, attachment, signal, onProgress) => {
    const send = () => roadTo(environmentId).send(attachment, signal, onProgress)
    return (await acrossBreaks(environmentId, signal, send)).id
  },
  forgetUpload: (environmentId, uploadedId) => void roadTo(environmentId).forget(uploadedId).catch(ignored),
  forgetCopies: (attachments) => scheduleUnusedComposerAttachmentCleanup(attachments),
  prepare: async (environmentId, sources, signal) =>
    (await acrossBreaks(environmentId, signal, () => prepare(environmentId, { sources }))).items,
  keep: (batch) => composerDrafts.change((drafts) => withKept(drafts, batch, Date.now())),
  release: (draftKey, images) => composerDrafts.change((drafts) => withoutImages(drafts, draftKey, images)),
  forgetPrepared: (environmentId, sourceIds) => void release(environmentId, { sourceIds }).catch(ignored),
  forgetBatch: (draftKey, environmentId, sourceIds, others) => {
    const drafts = appAtomRegistry.get(composerDraftsAtom)
    // The computer may still be making a PDF of them. They are released together with those of a later batch.
    if (drafts[draftKey]?.imageBatch?.asked !== undefined) return
    // Without ids, the computer releases all that this phone has ever had prepared, also what another batch needs. Images that
    // were left need nothing there: they are sent again. Those of an app that was ended are released only in this way.
    const isNeeded = (key: string) => others.includes(key) || drafts[key]?.imageBatch?.asked !== undefined
    const isAlone = !keysWithImages(drafts).some(isNeeded)
    void release(environmentId, isAlone ? {} : { sourceIds }).catch(ignored)
  },
  exportPdf: askForPdf,
  isRefused: isOwnError,
  errorText: toolErrorText
}

const EXPORT_PROGRESS_POLL_MS = 500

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
        const { done, total } = await askProgress(environmentId, {})
        if (isOver) return
        setKnown({ done, total })
        timer = setTimeout(() => void ask(), EXPORT_PROGRESS_POLL_MS)
      } catch {
        // The last known progress stays.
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
