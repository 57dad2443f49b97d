import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { encodeQR } from "qr"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import { Devices } from "./devices.ts"
import { journey, onBoth } from "./journey.ts"

/** What a camera sees that is held before a QR code: one picture in YUV, which Chromium repeats. */
const filmOf = (text: string) => {
  const [width, height] = [640, 480]
  const rows = encodeQR(text, "raw", { border: 4 })
  const dot = Math.floor(height / rows.length)
  const picture = Buffer.alloc(width * height * 1.5, 128).fill(235, 0, width * height)
  for (let line = 0; line < rows.length * dot; line++) {
    for (const [x, isDark] of rows[Math.floor(line / dot)]!.entries()) {
      const start = line * width + x * dot
      if (isDark) picture.fill(16, start, start + dot)
    }
  }
  const header = `YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\nFRAME\n`
  return Buffer.concat([Buffer.from(header), picture])
}

const inBrowserBeforeCode = (codeOf: (sandbox: SandboxReady) => Promise<string>) =>
  journey.extend("devices", { scope: "file" }, async ({ sandbox }, { onCleanup }) => {
    const folder = mkdtempSync(path.join(tmpdir(), "veskora-film-"))
    const film = path.join(folder, "code.y4m")
    writeFileSync(film, filmOf(await codeOf(sandbox)))
    const devices = new Devices({
      allowed: ["camera"],
      switches: [
        "--use-fake-ui-for-media-stream",
        "--use-fake-device-for-media-stream",
        `--use-file-for-fake-video-capture=${film}`
      ]
    })
    onCleanup(async () => {
      await devices.end()
      rmSync(folder, { recursive: true })
    })
    return devices
  })

/** Makes journeys in browsers and on Android, with phones whose camera is held before a QR code all the time. */
export const journeyBeforeCode = (codeOf: (sandbox: SandboxReady) => Promise<string>) =>
  onBoth(inBrowserBeforeCode(codeOf), codeOf)
