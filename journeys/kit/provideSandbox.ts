import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { bundleSandbox } from "../../scripts/bundleSandbox.ts"

/** Bundles the sandbox once for all journey files, each of which starts one. The answer deletes the bundle. */
export const provideSandbox = async (): Promise<() => void> => {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-sandbox-"))
  process.env["SANDBOX_PROGRAM"] = await bundleSandbox(folder)
  return () => rmSync(folder, { recursive: true })
}
