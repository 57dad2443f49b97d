import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { type EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { afterAll, afterEach, beforeAll, expect, it, vi } from "vitest"
import { HOME_COMPUTER, OFFICE_COMPUTER } from "../../../sandbox/computers/computerIdentity.ts"
import { QuickCopies } from "../../../sandbox/computers/quick/quickCopies.ts"
import { press } from "../../../sandbox/console/consoleServer.ts"
import { startTestRelay, type TestRelay } from "../../../sandbox/relay/relay.testing.ts"
import { connectForReal, pairWith } from "../../mailbox/pairedPhone.testing"

// A phone and the computers that are paired with it, the last of which is older, with the mailbox between them.

const FIRST_CASE = OFFICE_COMPUTER.cases[0]!
const KINDS = [
  ...["office", "home"].map((key) => ({ ...OFFICE_COMPUTER, key, cases: [FIRST_CASE] })),
  { ...HOME_COMPUTER, key: "old", cases: [] }
]

const showAlert = vi.fn()

let relay: TestRelay
let app: Awaited<ReturnType<typeof loadApp>>
let end: () => void

const loadApp = async () => {
  vi.doMock("../../platform/device/serviceOrigin", () => ({ serviceOrigin: relay.origin }))
  connectForReal()
  vi.doMock("../../platform/screen/alerts", () => ({ showAlert }))
  return {
    ...(await import("../../account/device/deviceId")),
    ...(await import("../../account/signingIn")),
    ...(await import("../../connection/environmentCatalog")),
    ...(await import("../../connection/environmentThreadShells")),
    ...(await import("../../new-task/cases/addQuickConversationToProject")),
    ...(await import("../../outbox/drafts/composerDrafts")),
    ...(await import("../../outbox/drafts/draftOperations")),
    ...(await import("../../outbox/drafts/questions")),
    ...(await import("../../persistence/connections/relayPairings")),
    ...(await import("../store/emptyConversation.testing")),
    ...(await import("../store/quickChatDatabase")),
    ...(await import("../store/quickConversations")),
    ...(await import("../store/quickTitleChanges")),
    ...(await import("../store/runningConversations")),
    ...(await import("../store/sync/remoteChanges")),
    ...(await import("./closeConversation")),
    ...(await import("./quickSync")),
    ...(await import("./quickSyncDelivery")),
    ...(await import("./quickSyncRuntime"))
  }
}

const DAY_MS = 86_400_000

/** The clock jumps; whatever waits for a reply from elsewhere does not. */
const later = (ms: number) => vi.setSystemTime(Date.now() + ms)

const copiesOf = (key: string) => new QuickCopies({ store: relay.store, kind: { key } }).all

const ids = (items: ReadonlyArray<{ readonly id: string }>) => items.map(({ id }) => id).toSorted()

const contentOf = (
  copies: ReadonlyArray<{
    readonly meta: { id: string; title: string }
    readonly turns: ReadonlyArray<QuickTurn>
  }>
) => copies.map(({ meta, turns }) => [meta.id, meta.title, ...ids(turns)]).toSorted()

const onPhone = async () => {
  const found = await Promise.all(
    (await app.listQuickConversations()).map(({ id }) => app.getQuickConversation(id))
  )
  return contentOf(
    // Conversations without a question are never synchronised.
    found.flatMap((each) =>
      each!.turns.length === 0 ? [] : [{ meta: each!.meta, turns: each!.turns.map(({ turn }) => turn) }]
    )
  )
}

const ask = async (conversationId: string, text: string) => {
  const now = new Date().toISOString()
  const turn: QuickTurn = {
    id: crypto.randomUUID(),
    conversationId,
    ranOn: "phone",
    deviceId: "phone",
    user: { text, createdAt: now, attachments: [] },
    answer: { text: `答：${text}`, status: "completed", completedAt: now },
    steps: []
  }
  await app.saveQuickTurn(turn, "completed")
}

/** Waits until a condition holds. Counts attempts instead of time, because the test changes the clock. */
const waitFor = async (isSo: () => boolean | Promise<boolean>) => {
  for (let left = 150; left > 0 && !(await isSo()); left -= 1) {
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
}

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ["Date"] })
  for (const method of ["info", "warn", "log", "error"] as const) vi.spyOn(console, method).mockReturnValue()
  relay = await startTestRelay(KINDS)
  app = await loadApp()
  appAtomRegistry.mount(app.environmentCatalog.catalogValueAtom)
  await app.signIn(relay.signIn(await app.getDeviceId()))
  for (const computer of relay.computers) await pairWith(relay, computer)
  const versions = () =>
    app.listRelayPairingMetadata().map(({ conversationSyncVersion }) => conversationSyncVersion)
  await waitFor(() => versions().join() === "2,2,1")
  end = app.startQuickChatSync()
})
afterAll(async () => {
  end()
  vi.useRealTimers()
  await relay.stop()
})
afterEach(() => void vi.unstubAllGlobals())

it("200 questions and 50 deletions end equal everywhere, though the mailbox fails one time in five", async () => {
  const real = fetch
  let requests = 0
  vi.stubGlobal("fetch", async (...given: Parameters<typeof fetch>) => {
    if (!String(given[0]).includes("/v1/mailbox/")) return real(...given)
    requests += 1
    // Some requests never arrive; for others only the answer is lost.
    if (requests % 10 === 5) throw new TypeError("Failed to fetch")
    const response = await real(...given)
    if (requests % 10 === 0) throw new TypeError("Failed to fetch")
    return response
  })
  const [office, home] = relay.computers
  const conversations: Array<string> = []
  for (let question = 0; question < 200; question += 1) {
    if (question % 3 === 0) conversations.push((await app.createQuickConversation()).id)
    await ask(conversations[question % conversations.length]!, `问题 ${question}`)
    if (question % 20 === 7) await app.renameQuickConversation(conversations.at(-1)!, `改名 ${question}`)
    if (question % 4 === 3 && conversations.length > 2) {
      const [gone] = conversations.splice(question % conversations.length, 1)
      await app.queueQuickDelete(gone!)
    }
    if (question % 10 === 0) {
      await Effect.runPromise(home!.setAwake(question % 20 === 0))
      await Effect.runPromise(press(office!, "quick-ask"))
      if (question % 50 === 0) await Effect.runPromise(press(office!, "quick-delete"))
      later(61_000)
      await app.requestQuickSync(true)
    }
  }
  await Effect.runPromise(home!.setAwake(true))
  const isEqual = async () => {
    later(61_000)
    await app.requestQuickSync(true)
    const phone = JSON.stringify(await onPhone())
    return ["office", "home"].every((key) => JSON.stringify(contentOf(copiesOf(key))) === phone)
  }
  await waitFor(isEqual)
  const phone = await onPhone()
  for (const key of ["office", "home"]) expect(contentOf(copiesOf(key))).toEqual(phone)
  expect(copiesOf("office").length).toBeGreaterThan(20)
  for (const { did } of app.listRelayPairingMetadata()) {
    await waitFor(async () => {
      later(61_000)
      await app.requestQuickSync(true)
      const { oldestPendingAt, pendingCount } = await app.getQuickChatSyncDeliveryStatus(did)
      return oldestPendingAt === null && pendingCount === 0
    })
  }
}, 300_000)

const sync = async () => {
  later(61_000)
  await app.requestQuickSync(true)
}

it("what did not reach the mailbox does not count as synchronised", async () => {
  const lastCompletedAt = () => appAtomRegistry.get(app.quickSyncStateAtom).lastCompletedAt
  expect(await app.requestQuickSync(true)).toBe(true)
  const before = lastCompletedAt()
  later(61_000)
  vi.stubGlobal("fetch", async () => Promise.reject(new TypeError("Failed to fetch")))
  expect(await app.requestQuickSync(true)).toBe(false)
  expect(lastCompletedAt()).toBe(before)
})

it("one that a computer files in a case is the case's, and no other computer can delete it", async () => {
  const [office, home] = relay.computers
  await Effect.runPromise(home!.setAwake(false))
  const { id } = await app.createQuickConversation()
  await ask(id, "能不能申请财产保全？")
  await waitFor(async () => {
    await sync()
    return copiesOf("office").at(-1)?.meta.id === id
  })
  await Effect.runPromise(press(office!, "quick-move"))
  await waitFor(async () => {
    await sync()
    return (await app.getQuickConversation(id))?.transferredTo !== undefined
  })
  expect(ids(await app.listQuickConversations())).not.toContain(id)

  // The computer at home does not know yet that the conversation was moved.
  await Effect.runPromise(press(home!, "quick-delete"))
  await sync()
  expect(await app.getQuickConversation(id)).not.toBeNull()
  await Effect.runPromise(home!.setAwake(true))
  await waitFor(() => copiesOf("home").every(({ meta }) => meta.id !== id))
})

it("letters that nobody can read are thrown away, and hold up no other", async () => {
  const [office] = relay.computers
  for (const letter of ["letter-damaged", "letter-foreign", "letter-later", "quick-ask"]) {
    await Effect.runPromise(press(office!, letter))
  }
  const asked = copiesOf("office").at(-1)!.meta.id
  await sync()
  expect(ids(await app.listQuickConversations())).toContain(asked)
  const waiting = relay.store.prepare(
    "SELECT * FROM mailbox_envelopes WHERE address = ? AND delivered_at IS NULL"
  )
  expect(waiting.all(await app.getDeviceId())).toEqual([])
})

it("a letter that the store never takes is given up, but none because the disk is full", async () => {
  const waiting = relay.store.prepare(
    "SELECT count(*) AS count FROM mailbox_envelopes WHERE address = ? AND delivered_at IS NULL"
  )
  const countWaiting = async () => waiting.get(await app.getDeviceId())?.["count"]
  const inStore = (statement: string) => app.quickChatDatabase.write((sql) => sql.exec(statement))
  const askThere = async () => {
    later(1000)
    await Effect.runPromise(press(relay.office, "quick-ask"))
    return copiesOf("office").at(-1)!.meta.id
  }
  await sync()
  const refused = await askThere()
  await inStore(`CREATE TRIGGER refusal BEFORE INSERT ON quick_conversations WHEN NEW.id = '${refused}'
    BEGIN SELECT RAISE(ABORT, 'refused'); END`)
  const taken = await askThere()
  await sync()
  expect(ids(await app.listQuickConversations())).toContain(taken)
  await sync()
  expect(await countWaiting()).toBe(1)
  await sync()
  expect(await countWaiting()).toBe(0)

  const late = await askThere()
  const tables = ["quick_conversations", "quick_sync_recipients"]
  for (const table of tables) {
    await inStore(`CREATE TRIGGER full_${table} BEFORE INSERT ON ${table}
      BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END`)
  }
  for (let minute = 0; minute < 4; minute += 1) await sync()
  for (const table of tables) await inStore(`DROP TRIGGER full_${table}`)
  await sync()
  expect(ids(await app.listQuickConversations())).toContain(late)
})

/** Asks something that every newer computer gets to know. */
const askAll = async () => {
  later(1000)
  const { id } = await app.createQuickConversation()
  await ask(id, "诉讼时效多久？")
  await waitFor(async () => {
    await sync()
    return isKnownTo("office", id) && isKnownTo("home", id)
  })
  return id
}

const isKnownTo = (key: string, id: string) => copiesOf(key).some(({ meta }) => meta.id === id)

it("an older computer knows what was asked on the phone, and hears of nothing else", async () => {
  const id = await askAll()
  await app.queueQuickDelete(id)
  await waitFor(async () => {
    await sync()
    return !isKnownTo("office", id)
  })
  expect([isKnownTo("office", id), isKnownTo("old", id)]).toEqual([false, true])
  expect(copiesOf("old").filter(({ meta }) => meta.createdBy.role === "desktop")).toEqual([])
})

it("what a computer deletes waits in the mailbox while the phone answers there", async () => {
  const id = await askAll()
  app.setQuickTurnRunning(id, true)
  vi.mocked(console.warn).mockClear()
  await Effect.runPromise(press(relay.office, "quick-delete"))
  await sync()
  expect(await app.getQuickConversation(id)).not.toBeNull()
  expect(console.warn).not.toHaveBeenCalled()
  await ask(id, "违约金过高怎么办")
  // The question is sealed by now, but has not left the phone.
  relay.mailbox.faults.set({ on: ["mailbox-full"] })
  await sync()
  // The conversation still exists, so the question must not be in the field too, or it would be asked twice.
  expect(app.halfWrittenFor(null)).toBeNull()
  relay.mailbox.faults.reset()
  app.setQuickTurnRunning(id, false)
  app.setComposerDraftText(`quick-chat:${id}`, "那利息从哪天起算")
  await sync()
  expect(await app.getQuickConversation(id)).toBeNull()
  // The questions that the computer had not received, and the half-written one, move to the field for new conversations.
  expect(app.getComposerDraftSnapshot(app.questionIn(null)).text).toBe("违约金过高怎么办\n\n那利息从哪天起算")
  expect(showAlert).toHaveBeenLastCalledWith(
    "这段对话已在电脑上删除",
    "电脑还没收到的提问和还没发出的内容留在「新对话」里。"
  )
  expect(app.getComposerDraftSnapshot(`quick-chat:${id}`).text).toBe("")
})

it("one that the phone moves into a case appears there late, and a computer that slept learns of it", async () => {
  const { office } = relay
  const home = relay.computers[1]!
  const id = await askAll()
  const threadId = ThreadId.make(id)
  const environmentId = office.environmentId as EnvironmentId
  const thread = app.environmentThreadShells.threadShellAtom({ environmentId, threadId })
  appAtomRegistry.mount(thread)
  await Effect.runPromise(home.setAwake(false))
  office.faults.set({ on: ["late-in-case"] })
  const projectId = ProjectId.make(FIRST_CASE.key)
  const project = { environmentId, projectId, title: FIRST_CASE.title }
  const move = () => app.addQuickConversationToProject(project, threadId, () => true)

  app.setQuickTurnRunning(id, true)
  expect(await move()).toBe(false)
  expect(showAlert.mock.lastCall?.[1]).toBe("这条对话正在回答，等回答完再加入案件。")
  app.setQuickTurnRunning(id, false)
  expect(await move()).toBe(true)
  later(14_000)
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(appAtomRegistry.get(thread)).toBeNull()
  later(1_000)
  await waitFor(() => appAtomRegistry.get(thread) !== null)
  expect(appAtomRegistry.get(thread)).toMatchObject({ projectId })
  office.faults.reset()

  await sync()
  expect(isKnownTo("home", id)).toBe(true)
  await Effect.runPromise(home.setAwake(true))
  await waitFor(() => !isKnownTo("home", id))
  expect(new QuickCopies({ store: relay.store, kind: { key: "home" } }).find(id)?.projectId).toBe(projectId)
})

it.each([
  [
    "is paired again",
    ({ environmentId }: RelayPairingMetadata) => app.deleteRelayPairingMetadata(environmentId)
  ],
  [
    "has had another key",
    (pairing: RelayPairingMetadata) =>
      app.setRelayPairingMetadata({ ...pairing, publicKey: relay.office.relayDesk.publicKey })
  ]
])("a computer that has lost everything and %s gets everything", async (_, change) => {
  await askAll()
  const pairing = app.relayPairingOf(relay.computers[1]!.environmentId as EnvironmentId)!
  await Effect.runPromise(change(pairing))
  relay.store.exec("DELETE FROM quick_copies WHERE computer = 'home'")
  await Effect.runPromise(app.setRelayPairingMetadata(pairing))
  const phone = await onPhone()
  await waitFor(async () => {
    await sync()
    return copiesOf("home").length === phone.length
  })
  expect(contentOf(copiesOf("home"))).toEqual(phone)
})

it("a computer that is paired again hears of what was deleted meanwhile", async () => {
  const id = await askAll()
  const pairing = app.relayPairingOf(relay.computers[1]!.environmentId as EnvironmentId)!
  await Effect.runPromise(app.deleteRelayPairingMetadata(pairing.environmentId))
  await app.queueQuickDelete(id)
  await sync()
  expect(isKnownTo("home", id)).toBe(true)
  await Effect.runPromise(app.setRelayPairingMetadata(pairing))
  await waitFor(async () => {
    await sync()
    return !isKnownTo("home", id)
  })
  expect(isKnownTo("home", id)).toBe(false)
})

it("what failed while the phone's clock was a day ahead is sent once the clock is right", async () => {
  later(DAY_MS)
  const { id } = await app.createQuickConversation()
  await ask(id, "今天几号？")
  vi.stubGlobal("fetch", async () => Promise.reject(new TypeError("Failed to fetch")))
  expect(await app.requestQuickSync(true)).toBe(false)
  vi.unstubAllGlobals()
  later(-DAY_MS)
  await waitFor(
    async () =>
      (await app.requestQuickSync(true)) && ids(copiesOf("office").map(({ meta }) => meta)).includes(id)
  )
  expect(ids(copiesOf("office").map(({ meta }) => meta))).toContain(id)
})

it("a full mailbox is left alone for a minute, and has the question once there is room", async () => {
  const { id } = await app.createQuickConversation()
  await ask(id, "信箱满了吗？")
  relay.mailbox.faults.set({ on: ["mailbox-full"] })
  await app.requestQuickSync(true)
  relay.mailbox.faults.reset()
  later(59_000)
  await app.requestQuickSync(true)
  expect(isKnownTo("office", id)).toBe(false)
  later(2_000)
  await waitFor(async () => (await app.requestQuickSync(true)) && isKnownTo("office", id))
  expect(isKnownTo("office", id)).toBe(true)
})

it("letters that are too much for one request go in several", async () => {
  const real = fetch
  let refused = 0
  let most = 1_000_000
  vi.stubGlobal("fetch", async (...given: Parameters<typeof fetch>) => {
    // After eight refusals everything is accepted, so that the test ends even if the phone would try for ever.
    if (refused === 8 || String(given[1]?.body ?? "").length < most) return real(...given)
    refused += 1
    return new Response("<html>Request Entity Too Large</html>", { status: 413 })
  })
  const long: Array<string> = []
  for (let count = 0; count < 6; count += 1) {
    const { id } = await app.createQuickConversation()
    long.push(id)
    await ask(id, "合同条款".repeat(15_000))
  }
  await sync()
  await waitFor(() => long.every((id) => isKnownTo("office", id)))
  expect(long.filter((id) => !isKnownTo("office", id))).toEqual([])
  expect(refused).toBeLessThan(4)
  // A letter that is too large by itself has to wait, and is not posted again and again.
  await ask(long[0]!, "合同条款".repeat(15_000))
  most = 100_000
  await app.requestQuickSync()
  expect(refused).toBeLessThan(8)
})

it("whoever puts a conversation into a case soon learns that the mailbox does not take it, which then has it within a minute", async () => {
  const { id } = await app.createQuickConversation()
  await ask(id, "能加入案件吗？")
  const place = { environmentId: relay.office.environmentId as EnvironmentId, title: FIRST_CASE.title }
  const move = (isWanted = () => true) =>
    app.addQuickConversationToProject(
      { ...place, projectId: ProjectId.make(FIRST_CASE.key) },
      ThreadId.make(id),
      isWanted
    )
  // The app's screens keep the computers connected.
  appAtomRegistry.mount(app.environmentThreadShells.threadShellsAtom)
  const silence = Promise.withResolvers<Response>()
  const real = fetch
  vi.stubGlobal("fetch", (...given: Parameters<typeof fetch>) =>
    String(given[0]).includes("/v1/mailbox/") ? silence.promise : real(...given)
  )
  expect(await move()).toBe(false)
  vi.unstubAllGlobals()
  silence.reject(new TypeError("Failed to fetch"))

  relay.mailbox.faults.set({ on: ["mailbox-full"] })
  expect(await move()).toBe(false)
  expect(showAlert.mock.lastCall?.[1]).toBe("这条对话还没传到这台电脑，稍等几秒再试。")
  relay.mailbox.faults.reset()
  later(61_000)
  await waitFor(async () => (await app.requestQuickSync(true)) && isKnownTo("office", id))
  expect(isKnownTo("office", id)).toBe(true)
  // The lawyer changes her mind while the conversation is being sent.
  const wanted = [true]
  expect(await move(() => wanted.pop() === true)).toBe(false)
  expect(await move()).toBe(true)
}, 60_000)

it("a synchronisation ends with the sign-in: nothing is acknowledged or posted after it", async () => {
  await sync()
  await ask((await app.createQuickConversation()).id, "还没有送出的问题")
  await Effect.runPromise(press(relay.office, "quick-ask"))
  const real = fetch
  const asked: Array<string> = []
  vi.stubGlobal("fetch", async (...given: Parameters<typeof fetch>) => {
    const { pathname } = new URL(String(given[0]))
    if (pathname.startsWith("/v1/mailbox/")) asked.push(`${given[1]?.method} ${pathname}`)
    const response = await real(...given)
    if (asked.length === 1) await app.signOutLocally()
    return response
  })
  await app.requestQuickSync()
  expect(asked).toEqual(["GET /v1/mailbox/envelopes"])
})
