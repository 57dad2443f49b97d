import { createHash } from "node:crypto"
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { makeDocument } from "../exports/makeDocument.ts"
import { pictureFilesIn, stateOfFiles } from "../exports/pictures.ts"
import { Refused } from "../refusal.ts"

/** A text of a case as a document, which is made once for each state of the text and its pictures. */
export const convertedFile = async (
  computerFolder: string,
  original: string,
  format: "docx" | "pdf",
  /** Throws for what lies outside the case. */
  fileAt: (path: string) => string
): Promise<string> => {
  const { ext, name } = path.parse(original)
  if (!/^\.(?:md|markdown)$/i.test(ext)) throw new Refused("只有文书可以转成 Word 或 PDF。")
  const markdown = readFileSync(original, "utf8")
  const pictures = pictureFilesIn(markdown, (place) => fileAt(path.resolve(path.dirname(original), place)))
  const state = createHash("sha256")
    .update(stateOfFiles([original, ...pictures.values()]))
    .digest("hex")
  const converted = path.join(computerFolder, "转换", state, `${name}.${format}`)
  if (!existsSync(converted)) {
    const bytes = await makeDocument({ title: name, markdown, format }, pictures)
    mkdirSync(path.dirname(converted), { recursive: true })
    writeFileSync(converted, bytes)
  }
  return converted
}
