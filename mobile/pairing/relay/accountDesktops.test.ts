import { remoteHttpClientLayer } from "@quarnix/client-runtime/authorization/remoteHttpClient"
import * as Effect from "effect/Effect"
import { beforeEach, expect, it, vi } from "vitest"
import { setAccountAuthFailureHandler } from "../../account/accountClient"
import { setAccountSession } from "../../account/accountSession"
import { discoverAccountDesktops, withoutConnected } from "./accountDesktops"

const signIn = (token: string) =>
  setAccountSession({
    phase: "signedIn",
    token,
    tokenKind: "device",
    expiresAt: null,
    user: { id: "u", phone: "13800138000" }
  })
beforeEach(() => signIn("t"))

const discover = (answer: () => Response | Promise<Response>) =>
  Effect.runPromise(
    Effect.provide(
      discoverAccountDesktops,
      remoteHttpClientLayer(async () => answer())
    )
  )

const key = "k".repeat(43)

it("lists what can be paired, whatever else the relay says", async () => {
  const desktops = [
    { device_id: "D-1", public_key: key, label: "  ", busy: "true" },
    { device_id: "D-2", public_key: key, label: "办公室", platform: "windows", busy: true },
    { device_id: "D.3", public_key: key },
    { device_id: "D-4", public_key: `${key}k` },
    "nonsense"
  ]
  expect(await discover(() => Response.json({ desktops }))).toMatchObject([
    {
      deviceId: "D-1",
      label: "我的电脑",
      platform: "",
      busy: false,
      relayUrl: "wss://service.test/v1/relay"
    },
    { deviceId: "D-2", label: "办公室", platform: "windows", busy: true }
  ])
})

it.each([
  ["an error", () => new Response("", { status: 500 })],
  ["a page", () => new Response("<html>")],
  ["no list", () => Response.json({ desktops: {} })],
  ["no network", () => Promise.reject(new Error("offline"))]
])("%s is an empty list", async (_, answer) => {
  expect(await discover(answer)).toEqual([])
})

it("a refused token ends the sign-in that it belongs to, and nobody sees another account's computers", async () => {
  const refused = vi.fn()
  setAccountAuthFailureHandler(refused)
  expect(await discover(() => Response.json({}, { status: 401 }))).toEqual([])
  expect(refused).toHaveBeenCalledWith("登录已过期，请重新登录。", "t")
  const late = async () => {
    await signIn("another")
    return Response.json({ desktops: [{ device_id: "D-1", public_key: key }] })
  }
  expect(await discover(late)).toEqual([])
})

it.each([
  [
    "by its id on the relay, whatever it is called",
    { label: "书房", deviceId: "D-1" },
    ["D-2", "D-3", "D-4"]
  ],
  ["by its id, not by a name that two have", { label: "办公室 PC", deviceId: "D-3" }, ["D-1", "D-2", "D-4"]],
  [
    "by its name where it was paired at its own address",
    { label: "办公室-pc.local", deviceId: null },
    ["D-2", "D-3", "D-4"]
  ],
  [
    "by its name only where no other has that",
    { label: "张律师的电脑", deviceId: null },
    ["D-1", "D-2", "D-3", "D-4"]
  ]
])("a connected computer is not offered again: it is known %s", (_, connected, offered) => {
  const desktops = [
    { deviceId: "D-1", label: "办公室 PC" },
    { deviceId: "D-2", label: "家" },
    { deviceId: "D-3", label: "张律师的电脑" },
    { deviceId: "D-4", label: "张律师的电脑" }
  ]
  expect(withoutConnected(desktops, [connected]).map(({ deviceId }) => deviceId)).toEqual(offered)
})
