import { spawn } from "node:child_process"
import { once } from "node:events"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { createInterface } from "node:readline"
import type { SandboxReady } from "../../sandbox/startSandbox.ts"
import { WITH_CLOCK } from "../../scripts/clock/testTime.ts"

const root = path.join(import.meta.dirname, "../..")

/** The time zone of the phones in journeys. In another one, the computers would have another day. */
const HOME = "Asia/Shanghai"

/** A sandbox in a process of its own, with nothing in it yet. It serves the app of that folder, if there is one. */
export const runSandbox = async (app = "", ...options: ReadonlyArray<string>) => {
  const data = mkdtempSync(path.join(tmpdir(), "veskora-journey-"))
  const program = process.env["SANDBOX_PROGRAM"] ?? "sandbox/main.ts"
  const args = [...WITH_CLOCK, program, "--port", "0", "--data", data, "--app", app, ...options]
  const child = spawn(process.execPath, args, {
    cwd: root,
    stdio: ["ignore", "pipe", "inherit"],
    env: { ...process.env, TZ: HOME }
  })
  const ended = once(child, "exit")
  const stop = async () => {
    child.kill()
    await ended
    rmSync(data, { recursive: true })
  }
  const [line] = await Promise.race([once(createInterface(child.stdout), "line"), ended])
  if (typeof line !== "string") throw new Error("The sandbox ended before it was ready.")
  return { ready: JSON.parse(line) as SandboxReady, stop }
}
