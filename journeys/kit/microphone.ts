import { openBrowser } from "../../scripts/chromium.ts"
import { journey, onBoth } from "./journey.ts"

/** Phones whose microphone hears a beep every second. */
const spoken = journey.extend("browser", { scope: "file" }, async ({}, { onCleanup }) => {
  const browser = await openBrowser("--use-fake-ui-for-media-stream", "--use-fake-device-for-media-stream")
  onCleanup(() => browser.close())
  return browser
})

export const spokenOnBoth = onBoth(spoken)
