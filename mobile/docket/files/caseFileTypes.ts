import { caseFileExtension } from "../caseFileExtension"
import { formatCaseFileSize } from "./formatCaseFileSize"

// What is known of a file before it is opened: whatever its name says.

type CaseFileKind = "text" | "markdown" | "image" | "video" | "audio" | "web" | "file"

/** The picture that stands for a file. A file's name never leads to "evidence", "folder", "note" or "summary". */
export type CaseFileIconKind =
  | "archive"
  | "article"
  | "audio"
  | "doc"
  | "pdf"
  | "photo"
  | "sheet"
  | "slide"
  | "video"
  | "evidence"
  | "folder"
  | "note"
  | "summary"

interface CaseFileType {
  readonly label: string
  readonly mimeType: string
  readonly kind: CaseFileKind
  readonly icon: CaseFileIconKind
}

/** Extension, kind, icon, MIME type, label. */
const TABLE = `
pdf       file      pdf      application/pdf                 PDF
doc       web       doc      application/msword              Word 文档
docx      web       doc      application/vnd.openxmlformats-officedocument.wordprocessingml.document Word 文档
rtf       web       doc      application/rtf                 RTF 文档
odt       file      doc      application/vnd.oasis.opendocument.text ODT 文档
pages     web       doc      application/x-iwork-pages-sffpages Pages 文稿
xls       web       sheet    application/vnd.ms-excel        Excel 表格
xlsx      web       sheet    application/vnd.openxmlformats-officedocument.spreadsheetml.sheet Excel 表格
xlsm      web       sheet    application/vnd.ms-excel.sheet.macroEnabled.12 Excel 表格
csv       text      sheet    text/csv                        CSV 表格
numbers   web       sheet    application/x-iwork-numbers-sffnumbers Numbers 表格
ods       file      doc      application/vnd.oasis.opendocument.spreadsheet ODS 表格
ppt       web       slide    application/vnd.ms-powerpoint   PPT 演示文稿
pptx      web       slide    application/vnd.openxmlformats-officedocument.presentationml.presentation PPT 演示文稿
key       web       slide    application/x-iwork-keynote-sffkey Keynote 演示文稿
txt       text      doc      text/plain                      文本
log       text      doc      text/plain                      日志
md        markdown  article  text/markdown                   文书
markdown  markdown  article  text/markdown                   文书
json      text      doc      application/json                JSON
xml       text      doc      application/xml                 XML
html      web       article  text/html                       网页
htm       web       article  text/html                       网页
avif      image     doc      image/avif                      图片
bmp       image     photo    image/bmp                       图片
gif       image     photo    image/gif                       图片
heic      image     photo    image/heic                      图片
heif      image     photo    image/heif                      图片
ico       image     doc      image/vnd.microsoft.icon        图片
jpeg      image     photo    image/jpeg                      图片
jpg       image     photo    image/jpeg                      图片
png       image     photo    image/png                       图片
svg       image     photo    image/svg+xml                   图片
tif       image     photo    image/tiff                      图片
tiff      image     photo    image/tiff                      图片
webp      image     photo    image/webp                      图片
aac       audio     audio    audio/aac                       音频
flac      audio     audio    audio/flac                      音频
m4a       audio     audio    audio/mp4                       音频
mp3       audio     audio    audio/mpeg                      音频
ogg       audio     audio    audio/ogg                       音频
wav       audio     audio    audio/wav                       音频
avi       video     video    video/x-msvideo                 视频
mkv       video     video    video/x-matroska                视频
mov       video     video    video/quicktime                 视频
mp4       video     video    video/mp4                       视频
webm      video     video    video/webm                      视频
zip       file      archive  application/zip                 压缩包
rar       file      archive  application/vnd.rar             压缩包
7z        file      archive  application/x-7z-compressed     压缩包
tar       file      archive  application/x-tar               压缩包
gz        file      archive  application/gzip                压缩包`

const TYPES: ReadonlyMap<string, CaseFileType> = new Map(
  TABLE.trim()
    .split("\n")
    .map((line) => {
      const [extension = "", kind, icon, mimeType = "", ...label] = line.split(/\s+/)
      const type = { kind, icon, mimeType, label: label.join(" ") } as CaseFileType
      return [extension, type] as const
    })
)

const typeOf = (name: string): CaseFileType => {
  const extension = caseFileExtension(name)
  return (
    TYPES.get(extension) ?? {
      kind: "file",
      icon: "doc",
      mimeType: "application/octet-stream",
      label: extension === "" ? "文件" : `${extension.toUpperCase()} 文件`
    }
  )
}

export const caseFileKindForName = (name: string): CaseFileKind => typeOf(name).kind

export const caseFileIconForName = (name: string): CaseFileIconKind => typeOf(name).icon

export const caseFileMimeType = (name: string): string => typeOf(name).mimeType

export const caseFileTypeLabel = (name: string, size?: number): string =>
  size === undefined ? typeOf(name).label : `${typeOf(name).label} · ${formatCaseFileSize(size)}`

/** "presentFile" leaves it to another app; "buttons" only saves and shares. */
type CaseFilePreviewMode = "text" | "image" | "video" | "presentFile" | "buttons"

/** Faxes and scans of several pages. Neither phones nor browsers draw them. */
const isFax = (name: string) => /^tiff?$/.test(caseFileExtension(name))

export const caseFilePreviewModeForName = (name: string): CaseFilePreviewMode => {
  if (isFax(name)) return "presentFile"
  const { kind } = typeOf(name)
  if (kind === "text" || kind === "markdown") return "text"
  if (kind === "image" || kind === "video") return kind
  return kind === "web" || caseFileExtension(name) === "pdf" ? "presentFile" : "buttons"
}

/** A pleading is called by its name, not by the form in which it is stored. */
export const caseFilePreviewTitle = (name: string): string => name.replace(/\.(?:md|markdown)$/i, "") || name
