import type { VeskoraCaseMaterial, VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import type { AskedPdf } from "./keptBatch"

const PDF = /\.pdf$/i

/** What a computer puts behind a name that is taken, as in "合同 2.pdf" or "合同(2).pdf". */
const NUMBER = /^(?: \d+| ?[(（]\d+[)）])?$/

type Listed = Pick<VeskoraCaseMaterials, "documents" | "materials">

const listedLike = (
  filename: string,
  { documents, materials }: Listed
): ReadonlyArray<VeskoraCaseMaterial> => {
  const title = filename.replace(PDF, "")
  return [...documents, ...materials].filter(
    ({ extension, name }) =>
      (PDF.test(name) || PDF.test(`.${extension.replace(/^\./, "")}`)) &&
      name.startsWith(title) &&
      NUMBER.test(name.replace(PDF, "").slice(title.length))
  )
}

/** The names of the PDFs in a case which one of that name could be taken for. */
export const pdfsLike = (filename: string, listed: Listed): ReadonlyArray<string> =>
  listedLike(filename, listed).map(({ name }) => name)

/** Where computers put what they have made. Nobody else saves a paper there. */
const IS_OUTPUT = /[\\/]产出[\\/][^\\/]+$/

export interface NewPdfs {
  /** The one that was asked for. Null says nothing: it may have another name by now, or the list may be late. */
  readonly made: string | null
  /** Of others, any may be it, or somebody else's: only the lawyer knows. */
  readonly alike: ReadonlyArray<string>
}

/** What the case has got since the PDF was asked for. */
export const pdfsSince = ({ before, filename }: AskedPdf, listed: Listed): NewPdfs => {
  if (before === undefined) return { made: null, alike: [] }
  const found = listedLike(filename, listed).filter(
    ({ modifiedAt, name }) => !before.alike.includes(name) && Date.parse(modifiedAt) >= Date.parse(before.at)
  )
  const alike = found.map(({ name }) => name)
  const [only, ...others] = found
  // A number behind the name may be a year, or that of another exhibit.
  const isSure =
    others.length === 0 &&
    only?.name.replace(PDF, "") === filename.replace(PDF, "") &&
    IS_OUTPUT.test(only.path ?? "")
  return isSure ? { made: only.name, alike: [] } : { made: null, alike }
}
