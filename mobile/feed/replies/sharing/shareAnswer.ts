import { deriveDocumentTitle } from "../../../markdown/export/documentTitle"
import { prepareExportMarkdown } from "../../../markdown/export/exportComputerDocument"
import type { ExportFormat } from "../../../markdown/export/exportFormats"
import { sharing } from "../../../platform/exchange/sharing"
import { showAlert } from "../../../platform/screen/alerts"
import { userFacingErrorText } from "../../../theme/text/errorTexts"
import type { AnswerExporter } from "./answerExporter"

/** Hands a text to another app, and tells the user if that fails. A blank title is left out. */
export const shareText = async (text: string, title: string, signal: AbortSignal): Promise<void> => {
  try {
    await sharing.shareText(text, title.trim() || undefined, signal)
  } catch (error) {
    showAlert("无法分享", userFacingErrorText(error, "分享失败，请稍后重试"))
  }
}

interface AnswerExport {
  readonly messages: ReadonlyArray<string>
  readonly writtenAt: string
  readonly conversationTitle: string
  readonly format: ExportFormat
  readonly exporter: AnswerExporter
  /** Aborted when the user leaves the conversation: then neither the document nor a failure is shown. */
  readonly signal: AbortSignal
}

/** Has a document made of an answer and hands it to another app. */
export const exportAnswer = async (answer: AnswerExport): Promise<void> => {
  const { conversationTitle, exporter, format, messages, signal, writtenAt } = answer
  try {
    const markdown = prepareExportMarkdown(messages, exporter.folderAt(writtenAt))
    if (markdown === "") throw new Error("这条回答没有可导出的正文")
    const title = deriveDocumentTitle(markdown, conversationTitle)
    const { mimeType, name, path } = await exporter.run({ title, markdown, format, signal })
    if (signal.aborted) return
    if (!(await sharing.canShareFiles())) throw new Error("此设备无法保存或分享文件。")
    await sharing.shareFile({ path, mimeType, title: name }, signal)
  } catch (error) {
    if (!signal.aborted) {
      showAlert("无法导出", userFacingErrorText(error, "导出失败，请稍后重试"))
    }
  }
}
