import { type Browser, chromium } from "playwright-core"
import { inject } from "vitest"
import { journey, onBoth } from "./journey.ts"

/** Phones whose microphone hears a beep every second. */
const spoken = journey.extend("browser", { scope: "file" }, async ({}, { onCleanup }): Promise<Browser> => {
  const browser = await chromium.launch({
    executablePath: inject("chromium"),
    args: ["--no-sandbox", "--use-fake-ui-for-media-stream", "--use-fake-device-for-media-stream"]
  })
  onCleanup(() => browser.close())
  return browser
})

export const spokenOnBoth = onBoth(spoken)
