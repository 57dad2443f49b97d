/** The formats in which a reply can be exported. The first is the one that lawyers go on working with. */
export const QUICK_EXPORT_FORMATS = [
  { format: "docx", label: "Word 文档（推荐）", progressLabel: "正在生成 Word…" },
  { format: "pdf", label: "PDF", progressLabel: "正在生成 PDF…" }
] as const

export type ExportFormat = (typeof QUICK_EXPORT_FORMATS)[number]["format"]
