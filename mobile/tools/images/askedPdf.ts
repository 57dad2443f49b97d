import { LONG_WORK_LIMIT } from "@quarnix/client-runtime/rpc/environmentRpc"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { computerMethod } from "../../connection/computerMethod"
import { composerDrafts } from "../../outbox/drafts/composerDrafts"
import type { AskedPdf } from "../../outbox/drafts/keptBatch"
import { isRefusal } from "../computers/refusal"
import type { ExportedPdf } from "./batch/batchState"
import type { ImageExport } from "./batch/imageWork"
import { withAsked, withoutAsked, withPdfMade } from "./keptImages"
import { pdfsLike, pdfsSince } from "./pdfInCase"

// Each PDF that a computer is asked for is a file of its own in the case. Where no answer comes, because the app or the
// connection has ended, the computer is asked what became of it, and only then the lawyer.

/** The longest wait for a computer's progress, or its list of a case's files. */
const PATIENCE = "5 seconds"

const exportPdf = computerMethod(WS_METHODS.veskoraImagesExport, LONG_WORK_LIMIT)
const askProgress = computerMethod(WS_METHODS.veskoraImagesProgress, PATIENCE)
const askMaterials = computerMethod(WS_METHODS.veskoraCaseMaterials, PATIENCE)

/** The papers of a case. Null where the computer does not say. */
const materialsOf = (environmentId: EnvironmentId, projectId: string): Promise<VeskoraCaseMaterials | null> =>
  askMaterials(environmentId, { projectId }).catch(() => null)

/** Has the computer make a PDF of these images, which are kept until it has answered that they are in it. */
export const askForPdf = async (
  draftKey: string,
  environmentId: EnvironmentId,
  wanted: ImageExport,
  images: ReadonlyArray<string>
): Promise<ExportedPdf> => {
  const { filename, projectId } = wanted
  const materials = await materialsOf(environmentId, projectId)
  // If the list is not whole, a PDF that it lacks may be taken for the new one later.
  const before = materials?.truncated === false &&
    materials.leftOut === undefined && {
      at: materials.generatedAt,
      alike: pdfsLike(filename, materials)
    }
  const asked: AskedPdf = { environmentId, projectId, filename, images, ...(before && { before }) }
  // A full disk must not stop the lawyer.
  await composerDrafts.changeNow((drafts) => withAsked(drafts, draftKey, asked)).catch(() => undefined)
  try {
    const made = await exportPdf(environmentId, wanted)
    composerDrafts.change((drafts) => withPdfMade(drafts, draftKey, asked, made.filename))
    return made
  } catch (error) {
    if (isRefusal(error)) composerDrafts.change((drafts) => withoutAsked(drafts, draftKey))
    throw error
  }
}

/** The new PDFs in the case, one of which may be the one that was asked for. "at work" while the computer is still making it. */
export const lookForPdf = async (asked: AskedPdf): Promise<ReadonlyArray<string> | "at work"> => {
  const { environmentId, projectId } = asked
  // In this order: a PDF that is finished between the two questions is then found in the case.
  const isAtWork = await askProgress(environmentId, {}).then(
    ({ exporting }) => exporting,
    () => false
  )
  if (isAtWork) return "at work"
  const materials = await materialsOf(environmentId, projectId)
  return materials === null ? [] : pdfsSince(asked, materials)
}
