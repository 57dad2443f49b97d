import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useRef, useState } from "react"
import { veskoraDocumentExportRpc } from "../../../markdown/export/documentExportRpc"
import {
  type ExportedDocument,
  exportComputerDocument
} from "../../../markdown/export/exportComputerDocument"
import { sharing } from "../../../platform/exchange/sharing"
import { showAlert } from "../../../platform/screen/alerts"
import { useScreenWork } from "../../../theme/navigation/useScreenWork"
import { userFacingErrorText } from "../../../theme/text/errorTexts"

interface Opinion {
  readonly title: string
  readonly markdown: string
}

/** Brings the opinion here as a Word file, once, and hands it to other apps. */
export const useShareOpinion = (environmentId: EnvironmentId) => {
  const { isRunning, run } = useScreenWork()
  const [fraction, setFraction] = useState<number | null>(null)
  const exported = useRef<{ readonly of: Opinion; readonly file: ExportedDocument } | null>(null)

  const fetchFile = async (opinion: Opinion, signal: AbortSignal): Promise<ExportedDocument> => {
    if (exported.current?.of === opinion) return exported.current.file
    const { markdown, title } = opinion
    const file = await exportComputerDocument({
      client: veskoraDocumentExportRpc(environmentId),
      title,
      markdown,
      format: "docx",
      signal,
      onProgress: (written, total) => setFraction(total > 0 ? written / total : null)
    })
    exported.current = { of: opinion, file }
    return file
  }
  const share = (opinion: Opinion, how: "openFile" | "shareFile"): Promise<void> =>
    run(
      async (signal) => {
        setFraction(null)
        const { mimeType, name, path } = await fetchFile(opinion, signal)
        if (!(await sharing.canShareFiles())) throw new Error("此设备无法保存或分享文件。")
        await sharing[how]({ path, mimeType, title: name }, signal)
      },
      (error) => showAlert("无法导出", userFacingErrorText(error, "导出失败，请稍后重试"))
    )
  return { fraction, isSharing: isRunning, share }
}
