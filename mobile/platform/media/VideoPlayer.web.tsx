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
      src={uri}
      autoPlay
      controls
      disablePictureInPicture
      playsInline
      className="h-full w-full object-contain"
      onLoadedMetadata={({ currentTarget }) => {
        if (startsAt > 0) currentTarget.currentTime = startsAt
      }}
      onLoadedData={onReady}
      onError={onError}
    />
  )
}
