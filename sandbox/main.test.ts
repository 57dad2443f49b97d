import { type ChildProcess, spawn } from "node:child_process"
import { once } from "node:events"
import * as path from "node:path"
import { createInterface } from "node:readline"
import { text } from "node:stream/consumers"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import type { SandboxReady } from "./startSandbox.ts"
import { temporaryFolder } from "./temporaryFolder.testing.ts"

/** Each start is a process that fills an empty folder with a law practice. */
vi.setConfig({ testTimeout: 120_000 })

let data: string
let running: Array<ChildProcess>

beforeEach(() => {
  data = temporaryFolder()
  running = []
})

afterEach(() => {
  for (const child of running) child.kill("SIGKILL")
})

const launch = (...args: ReadonlyArray<string>) => {
  const main = path.join(import.meta.dirname, "main.ts")
  const child = spawn(process.execPath, [main, "--port", "0", "--data", data, "--app", data, ...args])
  running.push(child)
  return child
}

const start = async (...args: ReadonlyArray<string>) => {
  const child = launch(...args)
  const [line] = await once(createInterface(child.stdout), "line")
  const ready: SandboxReady = JSON.parse(line)
  return { child, ready }
}

const post = async (address: string, body: unknown) =>
  (
    await fetch(address, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(body)
    })
  ).json()

const addresses = ({ computers }: SandboxReady) =>
  computers.map(({ environmentId, origin }) => [environmentId, origin])

it("keeps sign-ins and computers over a kill, until it is to begin anew", async () => {
  const first = await start()
  const { account, computers } = first.ready
  expect(computers.map(({ label }) => label)).toEqual(["办公室电脑", "家里的旧电脑"])
  const phone = "13800138000"
  await post(`${account}/auth/request-code`, { phone })
  const { messages } = await (await fetch(`${first.ready.console}/state`)).json()
  const device = { id: "phone-1", label: "测试手机", platform: "android" }
  const { token } = await post(`${account}/auth/verify`, { phone, code: messages[0].code, device })
  const profileStatus = async ({ account: origin }: SandboxReady) =>
    (await fetch(`${origin}/v1/profile`, { headers: { authorization: `Bearer ${token}` } })).status

  first.child.kill("SIGKILL")
  await once(first.child, "exit")
  const second = await start()
  expect(await profileStatus(second.ready)).toBe(200)
  expect(addresses(second.ready)).toEqual(addresses(first.ready))

  const refused = launch("--fresh")
  const [complaint] = await Promise.all([text(refused.stderr), once(refused, "exit")])
  expect([refused.exitCode, complaint]).toEqual([1, expect.stringMatching(/^Another sandbox is using .*\n$/)])
  expect(await profileStatus(second.ready)).toBe(200)

  second.child.kill("SIGTERM")
  await once(second.child, "exit")
  const third = await start("--fresh")
  expect(await profileStatus(third.ready)).toBe(401)
})

it("ends when it is told to, whoever still waits for an answer", async () => {
  const { child, ready } = await start()
  await fetch(`${ready.console}/services/account/faults`, {
    method: "PATCH",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ calls: [{ as: "silence" }] })
  })
  const waiting = fetch(`${ready.account}/v1/profile`).catch(() => null)
  await expect
    .poll(async () => (await (await fetch(`${ready.console}/state`)).json()).requests.length)
    .toBe(1)

  const startedAt = performance.now()
  child.kill("SIGTERM")
  await once(child, "exit")
  expect(performance.now() - startedAt).toBeLessThan(3000)
  await waiting
})
