import { useEffect, useRef } from "react"
import type * as Native from "./VideoPlayer"

export const VideoPlayer: typeof Native.VideoPlayer = ({ isSeen, name, onError, onReady, startsAt, uri }) => {
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    if (!isSeen) video.current?.pause()
  }, [isSeen])
  return (
    <video
      ref={video}
      aria-label={name}
      // With the time in the address, the browser does not show the beginning of the video first.
      src={startsAt > 0 ? `${uri.replace(/#.*/s, "")}#t=${startsAt}` : uri}
      autoPlay
      controls
      disablePictureInPicture
      playsInline
      className="h-full w-full object-contain"
      onLoadedData={onReady}
      onError={onError}
    />
  )
}
