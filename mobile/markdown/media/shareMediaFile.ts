import { logFailure } from "@quarnix/shared/logFailure"
import { caseFileNameToGive } from "../../docket/caseFileExtension"
import { caseFileMimeType } from "../../docket/files/caseFileTypes"
import { uuidv4 } from "../../persistence/identifiers"
import { sharing } from "../../platform/exchange/sharing"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { OFFERED, sweepOffered } from "../../platform/storage/files/offeredFiles"
import { safeFileName } from "../../platform/storage/files/safeFileName"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { ANY_BYTES, bareMimeType } from "../links/mediaTypes"
import type { BringFile } from "./computerFile"

// What is shared is a copy of its own under the name that people know it by. Nobody says when the app that got it has
// read it, so it stays for a day.

export interface SharedMedia {
  readonly bring: BringFile
  readonly name: string
  /** Empty if only `bring` can tell the type. */
  readonly mimeType: string
  /** Aborting it stops everything, without a message to the user. */
  readonly signal: AbortSignal
  /** True to open the file in an app that shows it, instead of asking the user where to send it. */
  readonly isToBeRead?: boolean
}

/** Has a file brought here and offers it to other apps. Rejects with a sentence for the user. */
export const shareMediaFile = async ({
  bring,
  isToBeRead = false,
  mimeType,
  name,
  signal
}: SharedMedia): Promise<void> => {
  if (!(await sharing.canShareFiles())) throw new Error("此设备无法保存或分享文件。")
  await sweepOffered().catch((error: unknown) => logFailure("Old shared files could not be removed.", error))
  if (signal.aborted) return
  const folder: FilePath = `${OFFERED.media}/${Date.now()}-${uuidv4()}`
  const path: FilePath = `${folder}/${safeFileName(caseFileNameToGive(name), "附件")}`
  const failed = async (message: string, cause: unknown) => {
    await files.remove(folder).catch(() => undefined)
    if (!signal.aborted) throw new Error(message, { cause })
  }
  let type = mimeType
  try {
    const found = await bring(path, signal)
    if (found !== "" && (type === "" || type.endsWith("/*"))) type = found
  } catch (cause) {
    return failed(userFacingErrorText(cause, "无法下载附件，请检查连接后重试。"), cause)
  }
  if (signal.aborted) return files.remove(folder)
  const handOver = isToBeRead ? sharing.openFile : sharing.shareFile
  const told = bareMimeType(type)
  // Without its type, no app would offer to show the file.
  const isTold = told !== "" && told !== ANY_BYTES
  const shared = { path, mimeType: isTold ? told : caseFileMimeType(name), title: name }
  await handOver(shared, signal).catch((cause: unknown) =>
    failed(isToBeRead ? "没能打开这个文件，请重试" : "无法打开分享面板，请重试。", cause)
  )
}
