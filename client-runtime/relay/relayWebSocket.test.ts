import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import * as Effect from "effect/Effect"
import { beforeEach, expect, it, vi } from "vitest"
import { appAtomRegistry } from "../state/appAtomRegistry.ts"
import { clearRelayReplaced, isRelayReplaced, relayCloseReasonAtom } from "./closeReasons.ts"
import { randomBytes, relayByHand } from "./relay.testing.ts"
import { makeRelayWebSocket, type RelayHost } from "./relayWebSocket.ts"

const environmentId = EnvironmentId.make("office")
const replaced = { type: "relay_disconnect", reason: "mobile_replaced" }

beforeEach(() => {
  for (const method of ["info", "warn", "error"] as const) vi.spyOn(console, method).mockReturnValue()
  clearRelayReplaced(environmentId)
})

const until = async (isSo: () => boolean) => {
  while (!isSo()) await new Promise((resolve) => setImmediate(resolve))
}

/** A socket over a relay of its own, with what it told its holder and the account. */
const open = (host: Partial<RelayHost> = {}) => {
  const relay = relayByHand()
  const heard: Array<string> = []
  const socket = makeRelayWebSocket(
    {
      environmentId,
      backendOrigin: "https://office.test/",
      relayUrl: "wss://relay.test/v1/relay",
      publicKey: bytesToBase64Url(relay.desktop.publicKey),
      did: "did"
    },
    {
      device: relay.device,
      loadKeyPair: async () => relayKeyPair(randomBytes(32)),
      isProductRelay: () => true,
      getDeviceToken: () => "t",
      onTokenRefused: (message, token) => heard.push(`${token}: ${message}`),
      checkToken: (token) => heard.push(`check ${token}`),
      ...host
    }
  )
  for (const type of ["open", "message", "error", "close"] as const) {
    socket.addEventListener(type, ({ code, data, reason }) => {
      heard.push([type, data, code, reason].filter(Boolean).join(" "))
    })
  }
  const dialled = until(() => relay.opened.length > 0)
  return { relay, socket, heard, dialled }
}

const reason = () => appAtomRegistry.get(relayCloseReasonAtom(environmentId))

it("carries what is said in both directions, and forgets why the last connection ended", async () => {
  const first = open()
  await first.dialled
  first.relay.emit("close", { code: 4404, reason: "device_not_online" })
  await until(() => first.heard.length > 0)
  expect(reason()).toMatchObject({ code: 4404, reason: "device_not_online" })

  const { dialled, heard, relay, socket } = open()
  await dialled
  const computer = await Effect.runPromise(relay.openSession)
  await until(() => heard.includes("open"))
  expect(reason()).toBe(null)
  socket.send("question")
  expect(await Effect.runPromise(computer.take)).toBe("question")
  await Effect.runPromise(computer.send("answer"))
  await until(() => heard.includes("message answer"))
  expect(relay.opened).toEqual(["wss://relay.test/v1/relay/mobile Bearer t"])
})

it.each<readonly [string, Partial<RelayHost>, string]>([
  ["that is closed before it could dial", {}, "close 1000"],
  ["while nobody is signed in", { getDeviceToken: () => null }, "error,close 1006 未登录，请先登录梧岚。"],
  [
    "to a relay that is not the product's own",
    { isProductRelay: () => false, getDeviceToken: () => expect.unreachable("The token is not for it.") },
    "error,close 1006 The computer was paired over another relay."
  ]
])("a socket %s opens nothing", async (name, host, events) => {
  const { heard, relay, socket } = open(host)
  if (name.includes("closed")) socket.close(1000)
  await until(() => heard.length === events.split(",").length)
  for (let turn = 0; turn < 50; turn++) await new Promise((resolve) => setImmediate(resolve))
  expect(heard.join()).toBe(events)
  expect(relay.opened).toEqual([])
})

it.each([
  [{ code: 4001, reason: "token_invalid" }, "t: 登录已过期，请重新登录。"],
  [{ code: 4001, reason: "user_blocked" }, "t: 账号已停用。"],
  // A browser is not told that the relay refused the token.
  [{ code: 1006, reason: "" }, "check t"]
])("after %j the account hears of it", async (event, told) => {
  const { dialled, heard, relay } = open()
  await dialled
  relay.emit("close", event)
  await until(() => heard.length === 2)
  expect(heard[0]).toBe(told)
})

it("only the newest connection says that another phone has the computer", async () => {
  const old = open()
  await old.dialled
  const now = open()
  await now.dialled
  const drop = async ({ heard, relay }: typeof old) => {
    relay.emit("message", { data: JSON.stringify(replaced) })
    relay.emit("close", { code: 4109, reason: "Relay disconnect notice received." })
    await until(() => heard.length > 0)
  }
  await drop(old)
  expect(isRelayReplaced(environmentId)).toBe(false)
  await drop(now)
  expect(isRelayReplaced(environmentId)).toBe(true)
  expect(reason()).toMatchObject({ code: 4001, reason: "mobile_replaced" })
})
