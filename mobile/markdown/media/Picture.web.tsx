import type * as Native from "./Picture"

export const canBeWhole: typeof Native.canBeWhole = () => true

export const sizeOfPicture: typeof Native.sizeOfPicture = async (uri) => {
  const image = new Image()
  image.referrerPolicy = "no-referrer"
  image.src = uri
  await image.decode()
  return { width: image.naturalWidth, height: image.naturalHeight }
}

/** The server of a picture does not learn on which page it is shown. */
export const Picture: typeof Native.Picture = ({ isCut = false, isVisible, onError, onLoad, uri }) => (
  <img
    alt=""
    draggable={false}
    src={uri}
    decoding="async"
    referrerPolicy="no-referrer"
    className={`h-full w-full ${isCut ? "object-cover object-top" : "object-contain"} ${isVisible ? "" : "opacity-0"}`}
    onLoad={({ currentTarget }) =>
      onLoad({ width: currentTarget.naturalWidth, height: currentTarget.naturalHeight })
    }
    onError={onError}
  />
)
