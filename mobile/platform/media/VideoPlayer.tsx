import { useEventListener } from "expo"
import { useVideoPlayer, VideoView } from "expo-video"

interface VideoPlayerProps {
  readonly uri: string
  /** What a screen reader calls it. */
  readonly name: string
  readonly onReady: () => void
  readonly onError: () => void
}

const AHEAD_SECONDS = 5

/** Plays at once, with the system's own controls, and fills the box that it stands in. */
export function VideoPlayer({ name, onError, onReady, uri }: VideoPlayerProps) {
  const player = useVideoPlayer(uri, (made) => {
    made.bufferOptions = { preferredForwardBufferDuration: AHEAD_SECONDS }
    made.play()
  })
  useEventListener(player, "statusChange", ({ status }) => {
    if (status === "readyToPlay") onReady()
    if (status === "error") onError()
  })
  return (
    <VideoView
      player={player}
      accessibilityLabel={name}
      contentFit="contain"
      allowsPictureInPicture={false}
      style={{ width: "100%", height: "100%" }}
    />
  )
}
