import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { AssetResource } from "@quarnix/contracts/workspace/assets"
import { useEffect, useRef, useState } from "react"
import { useRefreshAssetUrl } from "../../connection/assetUrls"
import { showAlert } from "../../platform/screen/alerts"
import { copyTextWithHaptic } from "../../theme/copyText"
import { userFacingErrorText } from "../../theme/errorTexts"
import { normalizeNativeMarkdownUrl } from "../links/destinations"
import type { MediaReference } from "./mediaReference"
import { shareMediaFile } from "./shareMediaFile"

/** A picture, video or file: at an address of its own, or on a computer. */
export type MediaActionsSource = {
  readonly name: string
  readonly mimeType: string
  readonly reference?: MediaReference | undefined
} & ({ readonly uri: string } | { readonly environmentId: EnvironmentId; readonly resource: AssetResource })

export interface MediaAction {
  readonly id: string
  readonly title: string
  readonly disabled?: boolean
  readonly run: () => void
}

export interface MediaActions {
  /** Says in full what it is. */
  readonly title: string | undefined
  readonly actions: ReadonlyArray<MediaAction>
}

const copyActions = (reference: MediaReference | undefined): ReadonlyArray<MediaAction> => {
  const copy = (id: string, title: string, text: string): MediaAction => ({
    id,
    title,
    run: () => copyTextWithHaptic(text, { target: id })
  })
  if (reference === undefined) return []
  if (reference.kind === "url") return [copy("copy-url", "复制 URL", reference.url)]
  const { path, relativePath } = reference
  return [
    copy("copy-full-path", "复制完整路径", path),
    ...(relativePath === undefined ? [] : [copy("copy-relative-path", "复制相对路径", relativePath)])
  ]
}

/** What can be done with it. One share at a time; it ends when the view goes away. */
export const useMediaActions = (source: MediaActionsSource | null): MediaActions => {
  const file = source !== null && "resource" in source ? source : null
  const freshUrl = useRefreshAssetUrl(file?.environmentId ?? null, file?.resource ?? null)
  const [isSharing, setIsSharing] = useState(false)
  const running = useRef<AbortController>(null)
  useEffect(() => () => running.current?.abort(), [])
  if (source === null) return { title: undefined, actions: [] }

  const share = async () => {
    if (running.current !== null) return
    const { signal } = (running.current = new AbortController())
    setIsSharing(true)
    try {
      const url = "uri" in source ? normalizeNativeMarkdownUrl(source.uri) : await freshUrl()
      if (signal.aborted) return
      if (url === null) throw new Error("文件无法加载，请重新连接后重试。")
      await shareMediaFile({ url, name: source.name, mimeType: source.mimeType, signal })
    } catch (error) {
      if (!signal.aborted)
        showAlert("无法分享文件", userFacingErrorText(error, "请重试。"), [{ text: "知道了" }])
    } finally {
      running.current = null
      if (!signal.aborted) setIsSharing(false)
    }
  }
  const { reference } = source
  return {
    title: reference?.kind === "file" ? reference.path : reference?.url,
    actions: [
      ...copyActions(reference),
      {
        id: "save",
        title: isSharing ? "正在打开分享面板…" : "保存或分享",
        disabled: isSharing,
        run: () => void share()
      }
    ]
  }
}
