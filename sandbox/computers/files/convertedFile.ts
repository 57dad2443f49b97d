import { createHash } from "node:crypto"
import { existsSync, mkdirSync, readFileSync, statSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { makeDocument } from "../exports/makeDocument.ts"
import { Refused } from "../refusal.ts"

/** A text of a case as a document, which is made once for each state of the text. */
export const convertedFile = async (
  computerFolder: string,
  original: string,
  format: "docx" | "pdf"
): Promise<string> => {
  const { ext, name } = path.parse(original)
  if (!/^\.(?:md|markdown)$/i.test(ext)) throw new Refused("只有文书可以转成 Word 或 PDF。")
  const { mtimeMs, size } = statSync(original)
  const state = createHash("sha256")
    .update(JSON.stringify([original, size, mtimeMs]))
    .digest("hex")
  const converted = path.join(computerFolder, "转换", state, `${name}.${format}`)
  if (!existsSync(converted)) {
    const bytes = await makeDocument({ title: name, markdown: readFileSync(original, "utf8"), format })
    mkdirSync(path.dirname(converted), { recursive: true })
    writeFileSync(converted, bytes)
  }
  return converted
}
