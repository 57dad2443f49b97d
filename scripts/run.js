// The way into every npm command. It is plain JavaScript without packages, because on a fresh machine
// there is nothing but some Node: it installs what is missing, then hands over to the project's own Node.
import { spawn } from "node:child_process"
import { existsSync, realpathSync } from "node:fs"
import path from "node:path"
import { fileURLToPath, pathToFileURL } from "node:url"
import { installPackages } from "./installPackages.js"

const root = fileURLToPath(new URL("..", import.meta.url))
const [command, ...args] = process.argv.slice(2)
const program = path.join(root, "scripts", `${command}.ts`)
const projectNode = path.join(root, "node_modules/node/bin/node")

process.chdir(root)

// When npm is told to end, it only ends the shell between itself and this process. So this process ends itself once that
// shell is gone.
const parent = process.ppid
setInterval(() => {
  if (process.ppid !== parent) process.kill(process.pid, "SIGTERM")
}, 250).unref()

if (!installPackages(root)) {
  console.error("The packages could not be installed; npm says why above.")
  process.exit(1)
}
if (!existsSync(projectNode)) {
  console.error('The project\'s own Node is missing: "npm rebuild node --ignore-scripts=false" fetches it.')
  process.exit(1)
}

if (realpathSync(process.execPath) === realpathSync(projectNode)) {
  process.argv = [process.execPath, program, ...args]
  await import(pathToFileURL(program).href)
} else {
  const child = spawn(projectNode, [program, ...args], { stdio: "inherit" })
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, () => child.kill(signal))
  child.on("exit", (code) => process.exit(code ?? 1))
}
