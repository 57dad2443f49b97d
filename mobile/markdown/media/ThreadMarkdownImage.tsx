import {
  type AssetUrlState,
  RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE
} from "../../connection/assets/assetUrlState"
import type { ComputerFile } from "./computerFile"
import { PICTURE_UNAVAILABLE, ThreadMarkdownImageView } from "./ThreadMarkdownImageView"
import { useComputerFileUrl } from "./useComputerFileUrl"
import type { MediaActionsSource } from "./useFileShare"

const reasonOf = (reason: Extract<AssetUrlState, { _tag: "Failure" }>["reason"]) =>
  reason === "relay-only" ? RELAY_ONLY_ASSET_UNAVAILABLE_MESSAGE : PICTURE_UNAVAILABLE

interface ThreadMarkdownImageProps {
  readonly source: MediaActionsSource & ComputerFile
  /** Stands below the picture. */
  readonly alt?: string | null
  readonly isTile?: boolean
}

/** A picture that lies on a computer: in a case, or sent along with a message. Mount a new one for another picture. */
export function ThreadMarkdownImage({ alt = null, isTile, source }: ThreadMarkdownImageProps) {
  const { onSettled, state } = useComputerFileUrl(source)
  return (
    <ThreadMarkdownImageView
      alt={alt}
      isTile={isTile}
      actionsSource={source}
      uri={state._tag === "Success" ? state.url : null}
      unavailable={state._tag === "Failure" ? reasonOf(state.reason) : undefined}
      onSettled={onSettled}
      knownSize={state._tag === "Success" ? state.imageDimensions : null}
    />
  )
}
