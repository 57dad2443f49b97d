import {
  hasTrailingPathSeparator,
  splitAbsolutePath
} from "@quarnix/client-runtime/state/projects/projectPaths"
import type { VeskoraCaseMaterial, VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import { textFinder } from "@quarnix/shared/textFinder"
import { formatCaseFileSize } from "../../docket/files/formatCaseFileSize"
import { type CalendarDate, dayLabel } from "../../theme/time/calendarDate"
import { dayHere } from "./dayHere"

// The papers of a case, as its computer lists them.

export type MaterialFilter = "all" | "documents" | "materials" | "saved"

export const filterCaseMaterials = (
  { documents, materials }: Pick<VeskoraCaseMaterials, "documents" | "materials">,
  filter: MaterialFilter,
  query: string,
  saved: ReadonlySet<string>
): Pick<VeskoraCaseMaterials, "documents" | "materials"> => {
  const finds = textFinder(query)
  const found = (listed: ReadonlyArray<VeskoraCaseMaterial>) =>
    listed.filter(({ id, name }) => (filter !== "saved" || saved.has(id)) && finds(name))
  return {
    documents: filter === "materials" ? [] : found(documents),
    materials: filter === "documents" ? [] : found(materials)
  }
}

const isThere = ({ availability }: VeskoraCaseMaterial) => availability === "available"

interface MaterialRowMeta {
  readonly subline: string
  readonly disabled: boolean
}

/** The line below a paper's name, and whether it can be opened. While its computer is away, that needs a copy on the phone. */
export const buildMaterialRowMeta = (
  material: VeskoraCaseMaterial,
  {
    folder,
    isAway,
    isPhoneOffline,
    isSaved,
    today
  }: {
    /** The folder that tells the paper from others of the same name. */
    readonly folder?: string | undefined
    readonly isAway: boolean
    readonly isPhoneOffline: boolean
    readonly isSaved: boolean
    readonly today: CalendarDate
  }
): MaterialRowMeta => {
  if (!isThere(material)) return { subline: "电脑上找不到了", disabled: true }
  const { modifiedAt, size } = material
  const date = dayHere(modifiedAt)
  const isOutOfReach = isAway && !isSaved
  const parts = [
    folder,
    date !== null && dayLabel(date, today),
    size !== null && formatCaseFileSize(size),
    isOutOfReach && (isPhoneOffline ? "联网后可看" : "电脑开机后可看")
  ]
  return { subline: parts.filter(Boolean).join(" · "), disabled: isOutOfReach }
}

export interface MaterialFileTarget {
  readonly fullPath: string
  readonly name: string
  readonly size: number | null
}

/** Where the file of a material lies, if the computer says so. */
export const caseMaterialFileTarget = (
  material: VeskoraCaseMaterial,
  workspaceRoot: string | null
): MaterialFileTarget | null => {
  const { path, size } = material
  if (!workspaceRoot || !isThere(material) || !path || hasTrailingPathSeparator(path)) return null
  const name = splitAbsolutePath(path)?.segments.at(-1)
  return name === undefined ? null : { fullPath: path, name, size }
}

export const caseMaterialUnavailableHint = (material: VeskoraCaseMaterial): string =>
  isThere(material) ? "把电脑上的梧岚更新到最新版，就能在手机上打开。" : "电脑上找不到这份文件了。"
