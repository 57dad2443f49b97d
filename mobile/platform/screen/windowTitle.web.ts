import type * as Native from "./windowTitle"

const APP = "梧岚"

/** The title is set later, because it belongs to the history's newest entry, and a screen is drawn before it has one. */
export const showWindowTitle: typeof Native.showWindowTitle = (titleNow) =>
  void setTimeout(() => {
    const title = titleNow()
    document.title = title === "" ? APP : `${title} · ${APP}`
  }, 0)
