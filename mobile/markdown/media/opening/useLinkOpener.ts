import { useContext } from "react"
import { showTopToast } from "../../../theme/overlays/topToast"
import { resolveMarkdownLinkPresentation } from "../../links/linkPresentation"
import { openAddress } from "../../links/openAddress"
import { MarkdownFilesContext } from "../markdownFiles"
import { ONLY_AT_COMPUTER } from "../useFileShare"
import { linkedFile, linkedInNet, OpenFileContext } from "./openedFile"

/** Returns the function that opens a link in a conversation, where it may name a file of the case. Undefined elsewhere. */
export const useLinkOpener = (): ((href: string) => void) | undefined => {
  // Not `use`: React's compiler would not take this for a hook, and callers would get a new function with each render.
  const files = useContext(MarkdownFilesContext)
  const open = useContext(OpenFileContext)
  if (open === null) return undefined
  return (href) => {
    const { kind } = resolveMarkdownLinkPresentation(href)
    const file = kind === "file" ? linkedFile(href, files) : kind === "external" ? linkedInNet(href) : null
    if (file !== null) open(file)
    else if (kind === "file") showTopToast(ONLY_AT_COMPUTER)
    else openAddress(href)
  }
}
