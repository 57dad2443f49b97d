import { useContext } from "react"
import { showTopToast } from "../../../theme/overlays/topToast"
import { resolveMarkdownLinkPresentation } from "../../links/linkPresentation"
import { openAddress } from "../../links/openAddress"
import { MarkdownFilesContext } from "../markdownFiles"
import { linkedFile, linkedInNet, OpenFileContext } from "./openedFile"

/** What a press on a link does in a conversation, whose texts name files of its case. Elsewhere there is none. */
export const useLinkOpener = (): ((href: string) => void) | undefined => {
  // Of `use` alone the compiler makes no hook: whoever asks would get other functions each time.
  const files = useContext(MarkdownFilesContext)
  const open = useContext(OpenFileContext)
  if (files === null || open === null) return undefined
  return (href) => {
    const { kind } = resolveMarkdownLinkPresentation(href)
    const file = kind === "file" ? linkedFile(href, files) : kind === "external" ? linkedInNet(href) : null
    if (file !== null) open(file)
    else if (kind === "file") showTopToast("这个文件只能在电脑上打开")
    else openAddress(href)
  }
}
