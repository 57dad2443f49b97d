import { spawn } from "node:child_process"
import * as path from "node:path"
import { setTimeout as sleep } from "node:timers/promises"
import { runSandbox } from "../sandbox/runSandbox.ts"
import { freePort } from "./freePort.ts"
import { sayWhereToLook } from "./sayWhereToLook.ts"

const port = await freePort()
const address = `http://localhost:${port}`

const args = [path.resolve("node_modules/expo/bin/cli"), "start", "--localhost", "--port", String(port)]
const bundler = spawn(process.execPath, args, {
  cwd: "mobile",
  stdio: ["ignore", "inherit", "inherit"],
  env: { ...process.env, EXPO_OFFLINE: "1", EXPO_NO_TELEMETRY: "1", EXPO_NO_TYPESCRIPT_SETUP: "1" }
})
bundler.on("exit", (code) => process.exit(code ?? 1))
process.on("exit", () => bundler.kill())

const answers = () =>
  fetch(`${address}/status`).then(
    ({ ok }) => ok,
    () => false
  )
while (!(await answers())) await sleep(200)

runSandbox(["--app", address, ...process.argv.slice(2)], sayWhereToLook)
