import type { VeskoraCaseMaterial, VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import { statSync } from "node:fs"
import * as path from "node:path"
import type { CaseFolders } from "../files/caseFolders.ts"

/** More would be too much for one answer. */
const MOST_LISTED = 200

const byTime = (a: VeskoraCaseMaterial, b: VeskoraCaseMaterial) => b.modifiedAt.localeCompare(a.modifiedAt)

/** Whatever lies in the case's folder: what was written in the office, and what came from elsewhere. */
export const caseMaterials = (
  caseFolders: CaseFolders,
  { id, workspaceRoot }: { readonly id: string; readonly workspaceRoot: string }
): Omit<VeskoraCaseMaterials, "generatedAt"> => {
  const files = caseFolders.entries(workspaceRoot).entries.filter(({ kind }) => kind === "file")
  const listed = files.slice(0, MOST_LISTED).map(({ path: place }): VeskoraCaseMaterial => {
    const file = path.join(workspaceRoot, place)
    const { mtime, size } = statSync(file)
    const extension = path.extname(place).slice(1)
    const isOurs = extension === "md"
    return {
      id: place,
      source: isOurs ? "document" : "upload",
      name: path.basename(place),
      extension,
      size,
      modifiedAt: mtime.toISOString(),
      version: isOurs ? 1 : null,
      versionCount: isOurs ? 1 : 0,
      path: file,
      availability: "available"
    }
  })
  return {
    projectId: id,
    documents: listed.filter(({ source }) => source === "document").toSorted(byTime),
    materials: listed.filter(({ source }) => source !== "document").toSorted(byTime),
    truncated: files.length > MOST_LISTED
  }
}
