import type { VeskoraCaseMaterial, VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import { textFinder } from "@quarnix/shared/textFinder"
import { caseFileExtension } from "../../docket/caseFileExtension"
import type { MaterialFilter } from "./caseMaterials"

// A computer lists only so many papers of a large case. The others are found in its folder, and on the phone.

export interface FoundFile {
  readonly fullPath: string
  readonly name: string
  readonly size?: number | undefined
}

/** A paper of which only the file is known. */
const materialOf = ({ fullPath, name, size }: FoundFile): VeskoraCaseMaterial => ({
  id: fullPath,
  source: "file",
  name,
  extension: caseFileExtension(name),
  size: size ?? null,
  modifiedAt: "",
  version: null,
  versionCount: 0,
  path: fullPath,
  availability: "available"
})

/**
 * The papers to show below the listed ones. Nobody has said which of them are pleadings, so they show for "documents" and for
 * "materials" alike.
 */
export const restOfMaterials = ({
  filter,
  found,
  kept,
  listed,
  query
}: {
  readonly listed: Pick<VeskoraCaseMaterials, "documents" | "materials">
  /** Files that the search in the case's folder has found. */
  readonly found: ReadonlyArray<FoundFile>
  /** Files of the case that are kept on the phone, whatever is searched for. */
  readonly kept: ReadonlyArray<FoundFile>
  readonly filter: MaterialFilter
  readonly query: string
}): ReadonlyArray<VeskoraCaseMaterial> => {
  const known = new Set([...listed.documents, ...listed.materials].map(({ path }) => path))
  const finds = textFinder(query)
  const isSearched = query.trim() !== ""
  const onPhone = isSearched || filter === "saved" ? kept.filter(({ name }) => finds(name)) : []
  const paths = new Set(onPhone.map(({ fullPath }) => fullPath))
  const elsewhere = filter === "saved" ? [] : found.filter(({ fullPath }) => !paths.has(fullPath))
  return [...onPhone, ...elsewhere].filter(({ fullPath }) => !known.has(fullPath)).map(materialOf)
}
