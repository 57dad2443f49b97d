import { relaySocketUrl } from "@quarnix/client-runtime/relay/relaySocketUrl"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { at, messageFixture, snapshotFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import type { ThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Stream from "effect/Stream"
import { beforeEach, expect, it, vi } from "vitest"
import { office } from "../connection/runtime/connectionRuntime.testing"
import { threadChangesAtom } from "../connection/threadChanges"
import { sharing } from "../platform/exchange/sharing"
import { shareThread } from "./threadActions"
import { threadContentAtom } from "./threadAtoms"

const shareText = vi.spyOn(sharing, "shareText")

const { environmentId } = office
const question = (id: string, text: string) => messageFixture(id, { role: "user", text })
const questions = Array.from({ length: 45 }, (_, index) => question(`${index + 1}`, `第 ${index + 1} 问`))

/** The first question that the computer still remembers. */
let remembered = 0

/** Belongs to a question before the first one that is remembered. The computer tells of it anew when it is carried out. */
const earlierPlan = {
  id: "plan",
  turnId: "earlier",
  planMarkdown: "核对证据",
  implementedAt: at(9),
  createdAt: at(-9),
  updatedAt: at(9)
}

office.connect(
  { ...serverConfigFixture(), threadSnapshotPagination: true },
  {
    [ORCHESTRATION_WS_METHODS.subscribeThread]: ({
      threadId,
      turnLimit
    }: {
      readonly threadId: string
      readonly turnLimit: number
    }) => {
      if (threadId === "repeated") {
        const messages = [question("a", "查一下"), messageFixture("b", { text: "" }), question("c", "查一下")]
        const snapshot = snapshotFixture(1, { thread: { messages } })
        return Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.never)
      }
      const start = Math.max(remembered, questions.length - turnLimit)
      const page = { beforeCursor: `${start}`, hasMore: start > 0, snapshotSequence: 1 }
      const proposedPlans = remembered > 0 ? [earlierPlan] : []
      const thread = { messages: questions.slice(start), proposedPlans }
      const snapshot = snapshotFixture(1, { thread, page })
      return Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.never)
    }
  },
  { socketUrl: relaySocketUrl("wss://office.test/", environmentId, {}) }
)

beforeEach(() => shareText.mockClear())

/** Opens a thread. The computer sends its newest turns. */
const open = async (name: string) => {
  const thread = { environmentId, threadId: ThreadId.make(name) }
  appAtomRegistry.mount(threadContentAtom(thread))
  await settled()
  return thread
}
const shared = () => shareText.mock.calls.map(([text]) => text.split("\n\n").slice(0, 2))

it("a long conversation leaves the app whole", async () => {
  remembered = 0
  await shareThread(await open("whole"), new AbortController().signal)
  expect(shared()).toEqual([["我：第 1 问", "我：第 2 问"]])
  // A browser names the file by this title.
  expect(shareText.mock.lastCall?.[1]).toBe("民间借贷纠纷")
})

it("it leaves under the name that the user has given it, also before its computer knows that", async () => {
  const thread = await open("renamed")
  const before = "民间借贷纠纷"
  const renaming = { ...thread, does: "updateMetadata", before, title: "二审代理" } as ThreadChange
  appAtomRegistry.set(threadChangesAtom, [renaming])
  await shareThread(thread, new AbortController().signal)
  expect(shareText.mock.lastCall?.[1]).toBe("二审代理")
})

it("a question that had to be asked again stands there once, as on the screen", async () => {
  await shareThread(await open("repeated"), new AbortController().signal)
  expect(shared()).toEqual([["我：查一下"]])
})

it("one whose beginning does not come says so first, and gives no later question a plan from there", async () => {
  remembered = 3
  await shareThread(await open("part"), new AbortController().signal)
  expect(shared()).toEqual([["（注意：缺少更早的消息。）", "我：第 4 问"]])
  expect(shareText.mock.lastCall?.[0]).not.toContain(earlierPlan.planMarkdown)
})

it("nothing is handed out once the conversation was left", async () => {
  remembered = 0
  const leaving = new AbortController()
  const given = shareThread(await open("left"), leaving.signal)
  leaving.abort()
  await given
  expect(shared()).toEqual([])
})
