import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type {
  VeskoraImageExportItem,
  VeskoraImageExportLayout
} from "@quarnix/contracts/product/imageMethods"
import {
  type LayoutPage,
  layoutPages,
  type PageItem,
  pageItems
} from "@quarnix/shared/image-pages/layoutPages"
import {
  type ImageBand,
  isSafeCut,
  maxSegmentHeight,
  paginateByBands
} from "@quarnix/shared/image-pages/longImages"
import type { PerPage } from "@quarnix/shared/image-pages/pageGeometry"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import type { CaseImage, ImageSettings } from "../../outbox/drafts/keptBatch"
import { withoutForbiddenSigns } from "../../platform/storage/files/forbiddenSigns"
import { countTrailing, type WorkStep } from "../widgets/workSteps"

/** What the computer made of an image, which it keeps until it is released. */
interface PreparedImage {
  readonly sourceId: string
  readonly kind: "image" | "long"
  readonly width: number
  readonly height: number
  readonly bands: ReadonlyArray<ImageBand>
  /** Shown where the phone has no picture of its own. */
  readonly previewDataUrl: string | null
}

/** A photograph, a screenshot or an image of the case, on its way into a PDF. */
export interface ImageMaterial {
  /** The id of the image on the phone. A photograph has that of its attachment. */
  readonly localId: string
  readonly name: string
  readonly status: "uploading" | "analyzing" | "ready" | "failed"
  /** How much of the upload is done, from 0 to 1. */
  readonly progress: number
  readonly error?: string
  /** The phone's own copy. An image of the case has none. */
  readonly attachment?: DraftComposerAttachment
  /** The id under which the computer holds the upload. */
  readonly uploadedId?: string
  readonly caseRef?: Omit<CaseImage, "name">
  readonly prepared?: PreparedImage
}

export const DEFAULT_SETTINGS: ImageSettings = {
  perPage: 2,
  pageNumbers: true,
  header: "",
  landscapePhotos: false
}

export const MAX_MATERIALS = 60
export const PER_PAGE_MORE = [3, 6, 8, 9] as const

export const IMAGE_EXTENSIONS = ["png", "jpg", "jpeg", "heic", "heif", "webp"]

export const isImageFileName = (name: string): boolean =>
  IMAGE_EXTENSIONS.includes(/\.([a-z\d]+)$/i.exec(name)?.[1]?.toLowerCase() ?? "")

export const withPerPage = (settings: ImageSettings, perPage: PerPage): ImageSettings => ({
  ...settings,
  perPage,
  landscapePhotos: perPage === 1 && settings.landscapePhotos
})

type Capabilities = Pick<ExecutionEnvironmentCapabilities, "veskoraImageProcessing"> | undefined

const imageProcessingVersion = (capabilities: Capabilities): number =>
  capabilities?.veskoraImageProcessing?.version ?? 0

export const supportsImageProcessing = (capabilities: Capabilities): boolean =>
  imageProcessingVersion(capabilities) >= 1

/** Whether the computer says how far it is. */
export const supportsImageProgress = (capabilities: Capabilities): boolean =>
  imageProcessingVersion(capabilities) >= 2

type Usable = ImageMaterial & { readonly prepared: PreparedImage }

export const readyMaterials = (materials: ReadonlyArray<ImageMaterial>): ReadonlyArray<Usable> =>
  materials.filter((each): each is Usable => each.status === "ready" && each.prepared !== undefined)

const hasHeader = ({ header }: ImageSettings) => header.trim() !== ""

/** The rows at which a long image is cut. Null for any other. */
const autoCuts = (
  { bands, height, kind, width }: PreparedImage,
  settings: ImageSettings
): ReadonlyArray<number> | null =>
  kind === "long"
    ? paginateByBands(height, maxSegmentHeight(width, settings.perPage, hasHeader(settings)), bands)
    : null

export interface PreviewItem extends PageItem {
  readonly material: Usable
  /** True if the item's lower edge cuts a message of a screenshot in two. */
  readonly unsafe: boolean
}

export const buildPreviewPages = (
  materials: ReadonlyArray<ImageMaterial>,
  settings: ImageSettings
): ReadonlyArray<LayoutPage<PreviewItem>> => {
  const items = readyMaterials(materials).flatMap((material) => {
    const { prepared } = material
    return pageItems({ ...prepared, cuts: autoCuts(prepared, settings) }).map((item) => {
      const end = item.top + item.height
      return { ...item, material, unsafe: end < prepared.height && !isSafeCut(prepared.bands, end) }
    })
  })
  return layoutPages(items, settings)
}

/** On how many pages a long image goes. */
export const longPageCount = (material: ImageMaterial, settings: ImageSettings): number =>
  material.prepared?.kind === "long" ? buildPreviewPages([material], settings).length : 0

export const buildExportItems = (
  materials: ReadonlyArray<ImageMaterial>,
  settings: ImageSettings
): ReadonlyArray<VeskoraImageExportItem> =>
  readyMaterials(materials).map(({ prepared }) => {
    const { sourceId } = prepared
    const cuts = autoCuts(prepared, settings)
    return cuts === null ? { sourceId, kind: "image" } : { sourceId, kind: "long", cuts }
  })

export const buildExportLayout = (settings: ImageSettings): VeskoraImageExportLayout => ({
  ...settings,
  header: settings.header.trim()
})

export type MaterialMove = "forward" | "backward" | "first" | "last"

export const moveMaterial = (
  materials: ReadonlyArray<ImageMaterial>,
  localId: string,
  move: MaterialMove
): ReadonlyArray<ImageMaterial> => {
  const from = materials.findIndex((each) => each.localId === localId)
  if (from === -1) return materials
  const places = { forward: Math.max(0, from - 1), backward: from + 1, first: 0, last: materials.length }
  return materials.toSpliced(from, 1).toSpliced(places[move], 0, materials[from]!)
}

export const nextStepBlocker = (
  materials: ReadonlyArray<ImageMaterial>,
  isCaseChosen: boolean,
  isComputerHere: boolean
): string | null => {
  if (materials.length === 0) return "先添加图片"
  if (materials.some(({ status }) => status === "uploading" || status === "analyzing")) {
    return isComputerHere ? "还有图片在上传或分析，请稍等" : "还有图片等着处理，连上电脑后自动继续"
  }
  if (readyMaterials(materials).length === 0) return "图片都没能处理，点一下图片重试"
  return isCaseChosen ? null : "先选一个存放的案件"
}

export interface ExportProgress {
  readonly done: number
  readonly total: number
}

/** The steps of making a PDF. `progress` is null for a computer that does not report it. */
export const exportWorkSteps = (progress: ExportProgress | null): ReadonlyArray<WorkStep> => {
  const { done, total } = progress ?? { done: 0, total: 0 }
  const isLaidOut = total > 0 && done >= total
  return [
    { label: "交给电脑", state: "done" },
    {
      label: "排版",
      state: isLaidOut ? "done" : "active",
      trailing: isLaidOut ? undefined : countTrailing(done + 1, total, "页")
    },
    { label: "存进案件", state: isLaidOut ? "active" : "pending" }
  ]
}

const LONGEST_FILE_NAME = 80

/** Named after the header, as "证据3-借条.pdf" for "证据3：借条", or else after the first image. */
export const defaultPdfFilename = (header: string, fallback: string): string => {
  const title = header.trim()
  const exhibit = /^证据\s*(\d+)\s*[:：]\s*(.*)$/.exec(title)
  const base = exhibit ? `证据${exhibit[1]}-${exhibit[2]}` : title || fallback.replace(/\.[a-z]\w*$/i, "")
  const clean = withoutForbiddenSigns(base) || "图片处理"
  return `${[...clean].slice(0, LONGEST_FILE_NAME).join("")}.pdf`
}
