import { cutText } from "../../theme/text/cutText"

export interface MaterialThumb {
  readonly variant: "lines" | "grid" | "picture"
  readonly badge: string
}

const KINDS: ReadonlyArray<readonly [extensions: string, thumb: MaterialThumb]> = [
  ["pdf", { variant: "lines", badge: "PDF" }],
  ["doc docx rtf odt pages md markdown txt", { variant: "lines", badge: "DOC" }],
  ["xls xlsx xlsm csv numbers ods", { variant: "grid", badge: "XLS" }],
  ["jpg jpeg png webp gif heic heif bmp tif tiff svg", { variant: "picture", badge: "JPG" }]
]

const BY_EXTENSION: ReadonlyMap<string, MaterialThumb> = new Map(
  KINDS.flatMap(([extensions, thumb]) => extensions.split(" ").map((extension) => [extension, thumb]))
)

/** The small picture that stands for a paper, by the extension of its file. */
export const classifyMaterialThumb = (extension: string): MaterialThumb => {
  const written = extension.trim().replace(/^\./, "").toLowerCase()
  // Computers append to a name that was taken: "pdf（资源）-2".
  const plain = /^[a-z\d]+/.exec(written)?.[0] ?? written
  return BY_EXTENSION.get(plain) ?? { variant: "lines", badge: cutText(plain, 4).toUpperCase() || "FILE" }
}
