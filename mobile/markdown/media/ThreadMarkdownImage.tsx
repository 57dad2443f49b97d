import type { ComputerFile } from "./computerFile"
import { ThreadMarkdownImageView } from "./ThreadMarkdownImageView"
import { useComputerFileUrl } from "./useComputerFileUrl"
import type { MediaActionsSource } from "./useFileShare"

interface ThreadMarkdownImageProps {
  readonly source: MediaActionsSource & ComputerFile
  /** Shown below the picture. */
  readonly alt?: string | null
  readonly isTile?: boolean
}

/** A picture that lies on a computer: in a case, or sent along with a message. Mount a new one for another picture. */
export function ThreadMarkdownImage({ alt = null, isTile, source }: ThreadMarkdownImageProps) {
  const { size, unavailable, url } = useComputerFileUrl(source)
  return (
    <ThreadMarkdownImageView
      alt={alt}
      isTile={isTile}
      actionsSource={source}
      uri={url}
      unavailable={unavailable}
      knownSize={size}
    />
  )
}
