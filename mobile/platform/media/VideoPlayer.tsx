import { useEventListener } from "expo"
import { useVideoPlayer, VideoView } from "expo-video"
import { useEffect } from "react"

interface VideoPlayerProps {
  readonly uri: string
  /** What a screen reader calls it. */
  readonly name: string
  /** Where the video begins, in seconds. */
  readonly startsAt: number
  /** Once this is false, the video pauses. It goes on only when the user presses play. */
  readonly isSeen: boolean
  readonly onReady: () => void
  readonly onError: () => void
}

const AHEAD_SECONDS = 5

/** Plays a video at once, with the system's own controls. Fills the box that it stands in. */
export function VideoPlayer({ isSeen, name, onError, onReady, startsAt, uri }: VideoPlayerProps) {
  const player = useVideoPlayer(uri, (made) => {
    made.bufferOptions = { preferredForwardBufferDuration: AHEAD_SECONDS }
    if (startsAt > 0) made.currentTime = startsAt
    made.play()
  })
  useEventListener(player, "statusChange", ({ status }) => {
    if (status === "readyToPlay") onReady()
    if (status === "error") onError()
  })
  useEffect(() => {
    if (!isSeen) player.pause()
  }, [isSeen, player])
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
