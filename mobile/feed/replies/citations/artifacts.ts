import type {
  VeskoraArtifactKind,
  VeskoraMessageArtifact
} from "@quarnix/contracts/orchestration/messageMeta"
import { fileBasename } from "../../../markdown/links/filePaths"
import { relativeTime } from "../../../theme/time/relativeTime"

// Files that the agent has made.

const KINDS: Readonly<Record<VeskoraArtifactKind, { readonly label: string; readonly ending?: string }>> = {
  markdown: { label: "文书", ending: "md" },
  text: { label: "文书", ending: "txt" },
  document: { label: "文档", ending: "docx" },
  spreadsheet: { label: "表格", ending: "xlsx" },
  pdf: { label: "PDF", ending: "pdf" },
  media: { label: "媒体" }
}

const ENDINGS = new Set(
  "pdf ofd doc docx wps odt rtf csv numbers ods xls xlsx et ppt pptx dps key txt log md markdown html htm avif bmp gif heic heif ico jpeg jpg png svg tif tiff webp aac flac m4a mp3 ogg wav avi mkv mov mp4 webm 7z gz rar tar zip".split(
    " "
  )
)

/** The ending of a file's name, if it is a known one: "第3.2条" has none. */
const endingOf = (name: string): string | undefined => {
  const ending = /.\.([^.]+)$/.exec(name)?.[1]?.toLowerCase()
  return ending !== undefined && ENDINGS.has(ending) ? ending : undefined
}

/** The title, with an ending by which other programs know what it is. */
export const artifactFileName = ({ kind, path, title }: VeskoraMessageArtifact): string => {
  const name = title.trim() || "产出"
  if (endingOf(name) !== undefined) return name
  const ending = endingOf(fileBasename(path)) ?? (kind && KINDS[kind].ending)
  return ending === undefined ? name : `${name}.${ending}`
}

export const artifactMetaLabel = (
  { kind, updatedAt, version }: VeskoraMessageArtifact,
  now: number
): string =>
  [
    kind === undefined ? "产出" : KINDS[kind].label,
    ...(version === undefined ? [] : [`v${version}`]),
    ...(updatedAt === undefined ? [] : [relativeTime(updatedAt, now)])
  ].join(" · ")
