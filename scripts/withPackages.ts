import { execFileSync } from "node:child_process"
import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"

/** Fetches packages for this run only, and gives `use` the folder in which they lie. */
export const withPackages = async (
  packages: ReadonlyArray<string>,
  use: (folder: string) => void | Promise<void>
): Promise<void> => {
  const root = mkdtempSync(path.join(tmpdir(), "veskora-packages-"))
  try {
    execFileSync("npm", ["install", "--prefix", root, "--silent", "--ignore-scripts", ...packages], {
      stdio: "inherit"
    })
    await use(path.join(root, "node_modules"))
  } finally {
    rmSync(root, { recursive: true, force: true })
  }
}
