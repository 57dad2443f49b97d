import { Devices } from "./devices.ts"
import { journey, onBoth } from "./journey.ts"

/** Phones whose microphone hears a beep every second. */
export const spoken = journey.extend("devices", { scope: "file" }, ({}, { onCleanup }) => {
  const devices = new Devices({
    allowed: ["microphone"],
    switches: ["--use-fake-ui-for-media-stream", "--use-fake-device-for-media-stream"]
  })
  onCleanup(() => devices.end())
  return devices
})

export const spokenOnBoth = onBoth(spoken)
