import type * as Native from "./PicturePage"

export const PicturePage: typeof Native.PicturePage = ({ name, onError, onShown, uri }) => (
  // Focusable, so that the keyboard can scroll it.
  <div data-testid="picture-page" tabIndex={0} className="flex min-h-0 flex-1 overflow-auto">
    <img
      alt={name}
      src={uri}
      referrerPolicy="no-referrer"
      className="m-auto max-w-[min(100%,48rem)] shrink-0"
      onLoad={onShown}
      onError={onError}
    />
  </div>
)
