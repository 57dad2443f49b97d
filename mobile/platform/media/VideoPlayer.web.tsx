import type * as Native from "./VideoPlayer"

export const VideoPlayer: typeof Native.VideoPlayer = ({ name, onError, onReady, uri }) => (
  <video
    aria-label={name}
    src={uri}
    autoPlay
    controls
    disablePictureInPicture
    playsInline
    className="h-full w-full object-contain"
    onLoadedData={onReady}
    onError={onError}
  />
)
