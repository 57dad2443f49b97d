import { MarkdownPicture } from "../../media/MarkdownPicture"
import type { MarkdownNode } from "../parse/markdownNode"
import { useMarkdownText } from "./markdownContext"

export function NativeMarkdownImage({ image }: { readonly image: MarkdownNode }) {
  const { renderImage } = useMarkdownText()
  const { alt = null, href = "", title = null } = image
  return renderImage?.({ href, alt, title }) ?? <MarkdownPicture href={href} alt={alt ?? title} />
}
