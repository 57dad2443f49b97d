import type { ExportFormat } from "../../../markdown/export/exportFormats"

export type ShareChoice =
  | { readonly kind: "text" }
  | { readonly kind: "export"; readonly format: ExportFormat }

interface ShareEntry {
  readonly label: string
  readonly choice: ShareChoice
}

const EXPORTS: ReadonlyArray<ShareEntry & { readonly format: ExportFormat }> = [
  { label: "导出 Word", format: "docx", choice: { kind: "export", format: "docx" } },
  { label: "导出 PDF", format: "pdf", choice: { kind: "export", format: "pdf" } }
]

/** The ways to share an answer, where documents of these formats can be made. */
export const shareEntries = (formats: ReadonlyArray<string>): ReadonlyArray<ShareEntry> => [
  { label: "发送文字", choice: { kind: "text" } },
  ...EXPORTS.filter(({ format }) => formats.includes(format))
]
