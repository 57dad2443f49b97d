import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { bundleSandbox } from "../../scripts/bundleSandbox.ts"

/** Once for all journeys, each file of which starts a sandbox. Answers with what puts it away. */
export const provideSandbox = async (): Promise<() => void> => {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-sandbox-"))
  process.env["SANDBOX_PROGRAM"] = await bundleSandbox(folder)
  return () => rmSync(folder, { recursive: true })
}
