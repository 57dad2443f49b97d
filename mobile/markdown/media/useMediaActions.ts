import { useCopyText } from "../../theme/views/useCopyText"
import type { MediaReference } from "./mediaReference"
import { type MediaActionsSource, useFileShare } from "./useFileShare"

export interface MediaAction {
  readonly id: string
  readonly title: string
  readonly disabled?: boolean
  readonly run: () => void
}

interface Copied {
  readonly id: string
  readonly title: string
  readonly text: string
}

const copies = (reference: MediaReference | undefined): ReadonlyArray<Copied> => {
  if (reference === undefined) return []
  if (reference.kind === "url") return [{ id: "copy-url", title: "复制 URL", text: reference.url }]
  const { path, relativePath } = reference
  return [
    { id: "copy-full-path", title: "复制完整路径", text: path },
    ...(relativePath === undefined
      ? []
      : [{ id: "copy-relative-path", title: "复制相对路径", text: relativePath }])
  ]
}

/** What the user can do with a picture, video or file. Empty if there is none. */
export const useMediaActions = (source: MediaActionsSource | null): ReadonlyArray<MediaAction> => {
  const { isSharing, share } = useFileShare(source)
  const { copied, copy } = useCopyText()
  if (source === null) return []
  return [
    ...copies(source.reference).map(({ id, text, title }) => ({
      id,
      title: id === copied ? "已复制" : title,
      run: () => void copy(text, { target: id })
    })),
    { id: "save", title: isSharing ? "正在打开分享面板…" : "保存或分享", disabled: isSharing, run: share }
  ]
}

/** A file's whole path or address. */
export const mediaTitle = ({ reference }: MediaActionsSource): string | undefined =>
  reference?.kind === "file" ? reference.path : reference?.url
