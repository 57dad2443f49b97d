import { spawnSync } from "node:child_process"
import { readFileSync } from "node:fs"
import path from "node:path"

const readPackages = (file) => {
  try {
    return JSON.parse(readFileSync(file, "utf8")).packages
  } catch {
    return undefined
  }
}

/** npm notes what it installed, so packages added by hand count too, and nothing is installed twice. */
const isUpToDate = (wanted, installed) =>
  Object.entries(wanted).every(
    ([place, { version, integrity, optional }]) =>
      !place.includes("node_modules/") ||
      optional ||
      (installed[place]?.version === version && installed[place]?.integrity === integrity)
  )

/** Installs what the lock file names and is not there yet; answers whether everything is there now. */
export const installPackages = (root) => {
  const wanted = readPackages(path.join(root, "package-lock.json"))
  const installed = readPackages(path.join(root, "node_modules/.package-lock.json"))
  if (wanted && installed && isUpToDate(wanted, installed)) return true

  console.error("Installing packages …")
  // Standard output stays free for what the command itself has to say.
  const { status } = spawnSync("npm", [installed ? "install" : "ci", "--loglevel=error"], {
    cwd: root,
    stdio: ["ignore", 2, 2],
    shell: process.platform === "win32"
  })
  return status === 0
}
