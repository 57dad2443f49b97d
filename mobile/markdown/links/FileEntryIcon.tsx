import type { StyleProp, ViewStyle } from "react-native"
import { useUniwindTheme } from "../../theme/appearance/appearance"
import { LineIcon } from "../../theme/icons/LineIcon"
import type { LineIconName } from "../../theme/icons/lineIconBodies"
import { type MarkdownFileIconKey, resolveMarkdownFileIcon } from "./fileIcons"

/** All kinds that are missing here are files of programs, and share one picture: lawyers need no more. */
const PICTURES: Readonly<Partial<Record<MarkdownFileIconKey, LineIconName>>> = {
  agents: "sf_doc.text",
  claude: "sf_doc.text",
  database: "sf_internaldrive",
  default: "sf_doc.plain",
  font: "sf_textformat.size",
  html: "sf_globe",
  image: "sf_photo",
  markdown: "sf_doc.text",
  readme: "sf_doc.text",
  svg: "sf_photo",
  table: "sf_list.bullet.rectangle",
  text: "sf_doc.text",
  video: "video_extract",
  zip: "sf_archivebox"
}

export const markdownFileIconSource = (key: MarkdownFileIconKey): LineIconName =>
  PICTURES[key] ?? "sf_chevron.left.forwardslash.chevron.right"

interface FileEntryIconProps {
  readonly path: string
  readonly kind?: "file" | "directory"
  readonly size?: number
  readonly color?: string
  readonly style?: StyleProp<ViewStyle>
}

/** The picture for a folder, or for the kind of a file. */
export function FileEntryIcon({ color, kind = "file", path, size = 16, style }: FileEntryIconProps) {
  const subtle = useUniwindTheme()["--color-icon-subtle"]
  const name = kind === "directory" ? "sf_folder" : markdownFileIconSource(resolveMarkdownFileIcon(path))
  return <LineIcon name={name} size={size} color={color ?? subtle} style={style} />
}
