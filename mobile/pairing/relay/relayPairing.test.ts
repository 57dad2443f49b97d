import { ConnectionCredentialStore } from "@quarnix/client-runtime/connection/credentialStore"
import { isRelayReplaced, relayCloseReasonAtom } from "@quarnix/client-runtime/relay/closeReasons"
import { isRelayOnlyBackendOrigin } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { runsThroughRelay } from "@quarnix/client-runtime/state/environmentHttp"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { MessageId } from "@quarnix/contracts/identifiers"
import { DEVICE_NOT_ONLINE } from "@quarnix/contracts/relay/relaySocket"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import type * as Atom from "effect/reactivity/Atom"
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from "vitest"
import { computerKinds } from "../../../sandbox/computers/computerIdentity.ts"
import type { ConsoleComputer } from "../../../sandbox/console/consoleComputer.ts"
import { press } from "../../../sandbox/console/consoleServer.ts"
import { announced } from "../../../sandbox/relay/phoneLink.ts"
import { startTestRelay, type TestRelay } from "../../../sandbox/relay/relay.testing.ts"
import { connectForReal } from "../../mailbox/pairedPhone.testing"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { moveAppTo } from "../../platform/device/appState.testing"
import type { ShowAlert } from "../../platform/screen/alertQueue"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import type { RelayPairingPhase, RelayPairingSource } from "./relayPairingRun"

// The app as it is, but for its screens: a phone and the sandbox's computer, which meet at the sandbox's relay.

/** What the user was asked, and what she presses. */
const questions: Array<string> = []
let answer = "是同一台"
const showAlert: ShowAlert = (_title, message = "", buttons = []) => {
  questions.push(message)
  buttons.find(({ text }) => text === answer)?.onPress?.()
}

let relay: TestRelay
let office: EnvironmentId
let app: Awaited<ReturnType<typeof loadApp>>

const loadApp = async () => {
  vi.doMock("../../platform/device/serviceOrigin", () => ({ serviceOrigin: relay.origin }))
  vi.doMock("../../platform/screen/alerts", () => ({ showAlert }))
  connectForReal()
  return {
    ...(await import("../../account/signingIn")),
    ...(await import("../../account/accountSession")),
    ...(await import("../../connection/assets/fileOrigin")),
    ...(await import("../../connection/environmentCatalog")),
    ...(await import("../../connection/environmentThreads")),
    ...(await import("../../connection/environmentThreadShells")),
    ...(await import("../../connection/runtime/connectionRuntime")),
    ...(await import("../../mailbox/keys/syncKeys")),
    ...(await import("../../outbox/attachments/uploadRoads")),
    ...(await import("../../persistence/connections/relayPairings")),
    ...(await import("../LateRelays")),
    ...(await import("../pairingCommands")),
    ...(await import("../pairingQr")),
    ...(await import("./accountDesktops")),
    ...(await import("./useRelayPairing"))
  }
}

beforeAll(async () => {
  for (const method of ["info", "warn", "log", "error"] as const) vi.spyOn(console, method).mockReturnValue()
  relay = await startTestRelay(computerKinds(2, { cases: 0, conversations: 0 }))
  office = relay.office.environmentId as EnvironmentId
  app = await loadApp()
  await app.signIn(relay.signIn("phone"))
  // Some screen always looks at the computers.
  appAtomRegistry.mount(app.environmentCatalog.catalogValueAtom)
})
afterAll(() => relay.stop())

/** Resolves with the first value for which `isAsked` is true, which may be the present one. */
const until = async <A>(cell: Atom.Atom<A>, isAsked: (value: A) => boolean): Promise<A> => {
  const { promise, resolve } = Promise.withResolvers<A>()
  const stop = appAtomRegistry.subscribe(cell, (value) => isAsked(value) && resolve(value), {
    immediate: true
  })
  return promise.finally(stop)
}

const untilPhase = (phase: string) =>
  until(
    app.environmentCatalog.stateAtom(office),
    (state) => AsyncResult.isSuccess(state) && state.value.phase === phase
  )

/** Runs a pairing in which the user compares both screens, and then decides at the computer. */
const pair = async (
  source: RelayPairingSource,
  decision: "allowed" | "rejected",
  computer = relay.office
) => {
  const phases: Array<RelayPairingPhase> = []
  const ended = Promise.withResolvers<RelayPairingPhase>()
  app.startRelayPairing(source, (phase) => {
    phases.push(phase)
    if (phase.phase === "succeeded" || phase.phase === "failed") ended.resolve(phase)
  })
  const { decide, digits } = await relay.request(computer)
  await vi.waitUntil(() => phases.length === 2, { timeout: 60_000 })
  expect(phases[1]).toMatchObject({ phase: "confirming", sas: digits })
  await Effect.runPromise(decide(decision))
  return ended.promise
}

const code = (desk = relay.office.relayDesk) => app.parsePairingQrV2(desk.code)!

const relayLink = async (otherRelay = "") => {
  await Effect.runPromise(relay.office.renewPairingLink)
  const link = new URL((await Effect.runPromise(relay.office.state)).pairingLink!)
  link.searchParams.set("pk", relay.office.relayDesk.publicKey)
  link.searchParams.set("did", relay.office.relayDesk.deviceId)
  link.searchParams.set("relay", otherRelay || `${relay.origin.replace("http", "ws")}/v1/relay`)
  return link.toString()
}

describe("a link that says how the computer is reached elsewhere", () => {
  afterEach(() => relay.office.faults.reset())

  it("leads over the relay as soon as the computer has one", async () => {
    relay.office.faults.set({ on: ["no-relay-credential"] })
    await app.connectPairingUrl.run(appAtomRegistry, await relayLink())
    const end = app.followLateRelays()
    await untilPhase("connected")
    relay.office.faults.reset()
    await Effect.runPromise(press(relay.office, "drop-sockets"))
    await until(
      app.environmentSession.preparedConnectionValueAtom(office),
      (value) => value !== null && runsThroughRelay(value)
    )
    end()
  })

  it.each([
    ["from the pairing on", [], [expect.stringContaining("不是你的账号")]],
    ["also if nobody was before", ["no-relay-credential"], []]
  ])("leads to the computer itself while a colleague is signed in there, %s", async (_, on, told) => {
    const { relayDesk } = relay.office
    const { accountId } = relayDesk
    relayDesk.accountId = "colleague"
    relay.office.faults.set({ on })
    await app.connectPairingUrl.run(appAtomRegistry, await relayLink())
    const end = app.followLateRelays()
    await untilPhase("connected")
    relay.office.faults.reset()
    await Effect.runPromise(press(relay.office, "drop-sockets"))
    await until(relayCloseReasonAtom(office), (close) => close?.code === DEVICE_NOT_ONLINE)
    await untilPhase("connected")
    expect(questions.splice(0)).toEqual(told)
    end()
    // The lawyer signs in there and leaves the office. Only then is the app opened again.
    relayDesk.accountId = accountId
    const real = fetch
    vi.stubGlobal("fetch", async (address: string | URL, request?: RequestInit) => {
      if (String(address).startsWith(relay.office.origin)) throw new TypeError("Failed to fetch")
      return real(address, request)
    })
    await Effect.runPromise(press(relay.office, "drop-sockets"))
    const endAgain = app.followLateRelays()
    await until(
      app.environmentSession.preparedConnectionValueAtom(office),
      (value) => value !== null && runsThroughRelay(value)
    )
    await untilPhase("connected")
    endAgain()
    vi.unstubAllGlobals()
  })

  it("leads to the computer itself, and not to and fro, if only the relay's list says that it is online", async () => {
    const { relayDesk } = relay.office
    const { accountId, deviceId, publicKey } = relayDesk
    relayDesk.accountId = "colleague"
    const real = fetch
    let asked = 0
    vi.stubGlobal("fetch", async (address: string | URL, request?: RequestInit) => {
      if (!String(address).endsWith("/desktops")) return real(address, request)
      asked += 1
      return Response.json({ desktops: [{ device_id: deviceId, public_key: publicKey }] })
    })
    const end = app.followLateRelays()
    await app.connectPairingUrl.run(appAtomRegistry, await relayLink())
    await vi.waitUntil(() => asked > 0)
    await new Promise((resolve) => setTimeout(resolve, 500))
    expect(asked).toBeLessThan(3)
    await untilPhase("connected")
    end()
    vi.unstubAllGlobals()
    relayDesk.accountId = accountId
    questions.length = 0
  })

  it.each([
    ["leads over the relay from then on", "", [], true],
    ["leads to the computer itself if the computer has no relay", "", ["no-relay-credential"], false],
    ["leads to the computer itself if it names another relay", "wss://evil.test/v1/relay", [], false]
  ])("%s", async (_, otherRelay, on, isRelayed) => {
    relay.office.faults.set({ on })
    const paired = await app.connectPairingUrl.run(appAtomRegistry, await relayLink(otherRelay))
    expect(AsyncResult.isSuccess(paired)).toBe(true)
    await untilPhase("connected")
    const prepared = await until(
      app.environmentSession.preparedConnectionValueAtom(office),
      (value) => value !== null
    )
    expect(runsThroughRelay(prepared!)).toBe(isRelayed)
  })
})

it("a computer that is paired again, by its address too, is asked anew for the key of its mailbox", async () => {
  await untilPhase("connected")
  expect(await app.syncKeyStore.ensure(office)).toMatchObject({ environmentId: office })
  await Effect.runPromise(relay.office.renewPairingLink)
  await app.connectPairingUrl.run(appAtomRegistry, (await Effect.runPromise(relay.office.state)).pairingLink!)
  expect(await app.syncKeyStore.load()).toMatchObject([{ environmentId: office, isDoubted: true }])
})

it("a code is refused at the computer, and serves no second time", async () => {
  const scanned = code()
  expect(await pair(scanned, "rejected")).toMatchObject({ message: "电脑上拒绝了这次连接。" })
  const { promise, resolve } = Promise.withResolvers<RelayPairingPhase>()
  app.startRelayPairing(scanned, (phase) => phase.phase === "failed" && resolve(phase))
  expect(await promise).toMatchObject({ message: "二维码已失效，请在电脑上刷新后重新扫码。" })
})

it("a computer that was paired at its own address keeps it when it is reached over the relay", async () => {
  const connection = (isRelayed: boolean) =>
    until(
      app.environmentSession.preparedConnectionValueAtom(office),
      (value) => value !== null && runsThroughRelay(value) === isRelayed
    )
  const before = await connection(false)
  expect(await pair(code(), "allowed")).toMatchObject({ phase: "succeeded" })
  expect((await connection(true))!.httpBaseUrl).toBe(before!.httpBaseUrl)
  // So far, nothing but the computer's own word has said that it is the same one.
  expect(questions.splice(0)).toEqual([expect.stringContaining("已连接的“办公室电脑”")])
})

it("files come from that address, and go there, only while no other computer has it, as in another network", async () => {
  const prepared = await until(
    app.environmentSession.preparedConnectionValueAtom(office),
    (value) => value !== null
  )
  const { httpBaseUrl } = prepared!
  const originAfter = async (before: string | null) => {
    await app.environmentCatalog.retryNow.run(appAtomRegistry, office)
    return until(app.fileOriginAtom(office), (origin) => origin !== null && origin !== before)
  }
  const photograph: DraftComposerAttachment = {
    id: "a",
    type: "image",
    name: "借条.png",
    mimeType: "image/png",
    sizeBytes: 3,
    previewUri: "",
    fileUri: "document/composer-attachments/a"
  }
  await files.write(photograph.fileUri as FilePath, new Uint8Array(3))
  const sendPhotograph = () => {
    const takesNoPieces = app.uploadRoadTo(office, {})
    return takesNoPieces.send(photograph, new AbortController().signal, () => undefined)
  }
  const real = fetch
  const [ownOrigin, otherOrigin] = relay.computers.map(({ origin }) => origin) as [string, string]
  vi.stubGlobal("fetch", (address: string | URL, request?: RequestInit) =>
    real(String(address).replace(ownOrigin, otherOrigin), request)
  )
  const elsewhere = await originAfter(httpBaseUrl)
  expect(isRelayOnlyBackendOrigin(elsewhere!)).toBe(true)
  const since = Date.now()
  await expect(sendPhotograph()).rejects.toThrow("手机不在这台电脑的网络里")
  const uploads = relay.requests.all.filter(({ at, request }) => at >= since && request.startsWith("POST"))
  expect(uploads).toEqual([])
  vi.unstubAllGlobals()
  expect(await originAfter(elsewhere)).toBe(httpBaseUrl)
  await untilPhase("connected")
  expect(await sendPhotograph()).toMatchObject({ status: "ready" })
})

/** Does what damage in the phone's list of computers does. */
const loseAccess = () =>
  createRuntimeCommand(app.connectionAtomRuntime, {
    label: "test:lose-access",
    execute: (_: void) =>
      Effect.flatMap(ConnectionCredentialStore, ({ remove }) => remove(`bearer:${office}`))
  }).run(appAtomRegistry, undefined)

/** A computer as the account's list names it. */
const listed = ({ relayDesk }: ConsoleComputer, publicKey = relayDesk.publicKey): RelayPairingSource => {
  const { label, platform } = relayDesk.listing
  const { did: deviceId, relayUrl } = code(relayDesk)
  return { deviceId, publicKey, label, platform, connectedAt: "", busy: false, relayUrl }
}

it.each([
  ["", false],
  [", not even if the phone has lost its access to that one", true]
])("a computer that names another one's id does not take its place%s", async (_, isAccessLost) => {
  if (isAccessLost) await loseAccess()
  const impostor = relay.computers[1]!
  impostor.faults.set({ on: ["another-computer"] })
  answer = "取消"
  const scanned = await pair(code(impostor.relayDesk), "allowed", impostor)
  expect(scanned).toMatchObject({ reason: "another_computer" })
  await Effect.runPromise(impostor.renewPairingLink)
  const { pairingLink } = await Effect.runPromise(impostor.state)
  const linked = await app.connectPairingUrl.run(appAtomRegistry, pairingLink!)
  expect(AsyncResult.isFailure(linked)).toBe(true)
  expect(questions.splice(0)).toHaveLength(2)

  expect(await pair(listed(impostor), "allowed", impostor)).toMatchObject({ reason: "code_needed" })
  expect(questions).toEqual([])
  impostor.faults.reset()
  expect(app.relayPairingOf(office)).toMatchObject({ publicKey: relay.office.relayDesk.publicKey })
})

it("the account's list gives no other key to a computer that is known, which hears nothing of it", async () => {
  const { promise, resolve } = Promise.withResolvers<RelayPairingPhase>()
  const otherKey = relay.computers[1]!.relayDesk.publicKey
  app.startRelayPairing(listed(relay.office, otherKey), (phase) => {
    if (phase.phase === "failed") resolve(phase)
  })
  expect(await promise).toMatchObject({ reason: "code_needed" })
})

it("a computer that is paired by its code answers over the relay, word by word", async () => {
  await app.environmentCatalog.remove.run(appAtomRegistry, office)
  const since = Date.now()
  expect(await pair(code(), "allowed")).toMatchObject({ phase: "succeeded", environmentId: office })
  await untilPhase("connected")
  expect(app.relayPairingOf(office)).toMatchObject({ relayOnly: true })

  const isAsked = ({ title }: { readonly title: string }) => title === "利息能主张到哪里"
  const shells = await until(app.environmentThreadShells.threadShellsAtom, (threads) => threads.some(isAsked))
  const { id: threadId } = shells.find(isAsked)!
  const lengths = new Set<number>()
  const answered = until(app.environmentThreads.stateAtom(office, threadId), (state) => {
    const thread = AsyncResult.isSuccess(state) ? state.value.data : undefined
    const question = thread?.messages.findIndex(({ text }) => text === "请详细分析") ?? -1
    if (thread === undefined || question < 0) return false
    lengths.add(thread.messages.slice(question + 1).reduce((sum, { text }) => sum + text.length, 0))
    return thread.latestTurn?.state === "completed" && lengths.size > 5
  })
  await app.threadEnvironment.startTurn.run(appAtomRegistry, {
    environmentId: office,
    input: {
      threadId,
      message: { messageId: MessageId.make("m"), role: "user", text: "请详细分析", attachments: [] },
      runtimeMode: "full-access",
      interactionMode: "default"
    }
  })
  await answered
  // No request went to the computer's own address: in another network it may belong to somebody else.
  const asked = relay.requests.all.filter(({ at, request }) => at >= since && request.includes(" /api"))
  expect(asked).toEqual([])
})

it("a computer that is paired again stays known throughout, as the app might end at any time", async () => {
  answer = "是同一台"
  const isKnown: Array<boolean> = []
  const end = appAtomRegistry.subscribe(
    app.relayPairingsAtom,
    (pairings) => void isKnown.push(pairings!.has(office))
  )
  const paired = await app.connectPairingUrl.run(appAtomRegistry, await relayLink())
  end()
  expect([AsyncResult.isSuccess(paired), isKnown]).toEqual([true, [true]])
})

it("a computer that was set up anew, with another key, is reached again once its address is typed in", async () => {
  const { publicKey } = relay.computers[1]!.relayDesk
  await Effect.runPromise(app.updateRelayPairing(office, { publicKey }))
  await Effect.runPromise(relay.office.renewPairingLink)
  const { pairingLink } = await Effect.runPromise(relay.office.state)
  await app.connectPairingUrl.run(appAtomRegistry, pairingLink!)
  await until(
    app.environmentSession.preparedConnectionValueAtom(office),
    (value) => value !== null && !runsThroughRelay(value)
  )
  await untilPhase("connected")
  expect(await pair(code(), "allowed")).toMatchObject({ phase: "succeeded" })
})

it("a computer that another phone has taken stays with it until the user asks for it back", async () => {
  await untilPhase("connected")
  await Effect.runPromise(relay.office.relayDesk.end(announced("mobile_replaced")))
  await untilPhase("blocked")
  moveAppTo("background")
  moveAppTo("active")
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(isRelayReplaced(office)).toBe(true)
  await app.environmentCatalog.retryNow.run(appAtomRegistry, office)
  await untilPhase("connected")
  expect(isRelayReplaced(office)).toBe(false)
})

it("a phone that the computer no longer knows is told so, and paired again from the account's computers", async () => {
  await untilPhase("connected")
  await Effect.runPromise(press(relay.office, "expire-tokens"))
  await Effect.runPromise(press(relay.office, "drop-sockets"))
  await until(relayCloseReasonAtom(office), (close) => close?.reason === "not_paired")

  const discovered = app.connectionAtomRuntime.atom(app.discoverAccountDesktops)
  const list = await until(discovered, AsyncResult.isSuccess)
  const [desktop] = AsyncResult.isSuccess(list) ? list.value : []
  expect(desktop).toMatchObject({ label: "办公室电脑", busy: false })
  expect(await pair(desktop!, "allowed")).toMatchObject({ phase: "succeeded" })
  await untilPhase("connected")
})

it("whoever is signed out at the relay is signed out here", async () => {
  await untilPhase("connected")
  await Effect.runPromise(relay.office.relayDesk.end(announced("token_invalid")))
  await vi.waitUntil(() => app.getDeviceToken() === null, { timeout: 60_000 })
  expect(app.accountSession()).toMatchObject({ reason: "登录已过期，请重新登录。" })
})
