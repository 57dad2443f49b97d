import type { ProjectReadFileResult } from "@quarnix/contracts/workspace/projectFiles"

/** Whether a computer has sent bytes in place of a text, which some do without saying so. */
export const isBase64CaseFileText = ({ byteLength, contents, encoding }: ProjectReadFileResult): boolean => {
  if (encoding?.toLowerCase() === "base64") return true
  if (/[^\w+/=\s-]/.test(contents)) return false
  const letters = contents.replace(/\s+/g, "")
  if (letters === "" || byteLength === 0 || !/^[\w+/-]*={0,2}$/.test(letters)) return false
  return letters.replace(/=+$/, "").length === Math.ceil((byteLength * 4) / 3)
}

/** Whether a text in GBK was read as UTF-8, which fills it with U+FFFD. */
export const isUndecoded = ({ contents }: ProjectReadFileResult): boolean =>
  contents.split("\uFFFD").length - 1 > contents.length / 20
