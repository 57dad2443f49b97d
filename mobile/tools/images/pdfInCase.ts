import type { VeskoraCaseMaterial, VeskoraCaseMaterials } from "@quarnix/contracts/product/caseMethods"
import type { AskedPdf } from "../../outbox/drafts/keptBatch"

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

/** The names of PDFs in a case that may be the one made as `filename`: for "合同.pdf" also "合同 2.pdf". */
export const pdfsLike = (filename: string, listed: Listed): ReadonlyArray<string> =>
  listedLike(filename, listed).map(({ name }) => name)

/**
 * PDFs that came into the case after one was asked for, and may be that one. Another phone or an agent may have made one of the
 * very same name: only the lawyer knows.
 */
export const pdfsSince = ({ before, filename }: AskedPdf, listed: Listed): ReadonlyArray<string> =>
  before === undefined
    ? []
    : listedLike(filename, listed)
        .filter(
          ({ modifiedAt, name }) =>
            !before.alike.includes(name) && Date.parse(modifiedAt) >= Date.parse(before.at)
        )
        .map(({ name }) => name)
