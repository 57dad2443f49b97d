import { isPdfFile } from "../../../markdown/links/isPdfFile"

/** What a file is, by the ending of its name. */
const attachmentTypeLabel = (name: string): string =>
  /\.([a-z\d]{1,8})$/i.exec(name)?.[1]?.toUpperCase() ?? "文件"

const KB = 1024
const MB = KB * KB

/** Rounded up: half a kilobyte shows as "1 KB". */
const formatAttachmentSize = (bytes: number): string =>
  bytes >= MB ? `${(bytes / MB).toFixed(1)} MB` : `${Math.max(1, Math.ceil(bytes / KB))} KB`

export const attachmentLabel = (file: {
  readonly name: string
  readonly mimeType?: string
  readonly sizeBytes: number
}): string =>
  // The name of a PDF may lack its ending.
  `${isPdfFile(file) ? "PDF" : attachmentTypeLabel(file.name)} · ${formatAttachmentSize(file.sizeBytes)}`
