import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import { scopeThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { applyThreadDetailEvent } from "@quarnix/client-runtime/state/threads/applyThreadDetailEvent"
import { at, eventFixture, threadFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  OrchestrationShellSnapshot,
  type OrchestrationThread
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { encodedShellSnapshot } from "@quarnix/contracts/orchestration/shellSnapshot.testing"
import { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { deriveRelaySessionKeys, relayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import * as Schema from "effect/Schema"
import { paperBlocks } from "../../../mobile/case-files/paper/paperBlocks"
import { buildThreadFeed } from "../../../mobile/feed/entries/threadFeed"
import { deriveThreadFeedPresentation } from "../../../mobile/feed/rows/feedPresentation"
import { EMPTY_MARKDOWN, growByPart, growMarkdown } from "../../../mobile/markdown/text/parse/growingMarkdown"
import type { MarkdownNode } from "../../../mobile/markdown/text/parse/markdownNode"
import { nativeMarkdownDocumentChunks } from "../../../mobile/markdown/text/runs/chunks"
import { nativeMarkdownDocumentRuns } from "../../../mobile/markdown/text/runs/documentRuns"
import { listOfRows, shellChanges, ShellRows } from "../../../mobile/persistence/database/shellRows"
import { chatRows, reusedRows } from "../../../mobile/steward/chat/chatRows"
import { createThreadListBuilder } from "../../../mobile/thread-list/sections/threadListEntries"
import { filterThreads } from "../../../mobile/thread-list/sections/threadSections"
import { LONG_REPLIES, textOf } from "../longReplies"
import { longSteward } from "../longSteward"

// What a phone works out between a touch and what it draws. This runs in its engine alone, which has neither a clock finer
// than milliseconds nor anything of `Intl`.

declare const print: (line: string) => void

const MEASURED_MS = 2500
const ROUND_MS = 25

/** The best of several rounds is the one that nothing else on the machine disturbed. */
const measure = (most: number, what: string, work: () => unknown) => {
  const before = Date.now()
  work()
  const times = Math.ceil(ROUND_MS / Math.max(1, Date.now() - before))
  let ms = Infinity
  for (const end = Date.now() + MEASURED_MS; Date.now() < end;) {
    const start = Date.now()
    for (let time = 0; time < times; time++) work()
    ms = Math.min(ms, (Date.now() - start) / times)
  }
  print(JSON.stringify({ what, most, ms }))
}

/** Limits in milliseconds: what a press asks for, and what has to fit between two frames, such as a typed letter. */
const [PRESS, FRAME] = [100, 16]

/** The whole list comes and is read while the app connects or starts, and not when somebody presses. */
const LIST = 150

// The list of conversations.

const readList = Schema.decodeUnknownSync(Schema.toCodecJson(OrchestrationShellSnapshot))
const list = JSON.stringify(encodedShellSnapshot(1000))
const snapshot = readList(JSON.parse(list))
const rows = JSON.stringify({ asOf: { ...snapshot, projects: [], threads: [] }, ...snapshot })
const readRows = Schema.decodeUnknownSync(ShellRows)
measure(LIST, "1,000 conversations come", () => readList(JSON.parse(list)))
measure(PRESS, "they are stored", () => shellChanges(undefined, snapshot))
measure(LIST, "they are read at the next start", () => listOfRows(readRows(rows)))

const threads = snapshot.threads.map((thread) => scopeThreadShell(EnvironmentId.make("office"), thread))
const search = (searchQuery: string) =>
  createThreadListBuilder()(filterThreads(threads, { searchQuery }), {
    now: at(0),
    pendingTasks: []
  })
measure(FRAME, "a letter in a search among them", () => search("第 1"))

// A conversation.

const output = "-rw-r--r--  1 lawyer staff   18230  3 12 09:41  证据三 微信聊天记录.pdf\n".repeat(200)
const step = (index: number) => ({
  id: `a${index}`,
  tone: "tool",
  kind: index % 2 === 0 ? "tool.started" : "tool.completed",
  summary: "Ran command",
  payload: {
    itemType: "command_execution",
    toolCallId: `call-${index >> 1}`,
    data: { item: { command: ["cat", `${index >> 1}.md`], aggregatedOutput: index % 2 === 0 ? "" : output } }
  },
  turnId: `turn-${Math.floor(index / 20)}`,
  sequence: index,
  createdAt: at(index)
})
const conversation = (steps: number) =>
  threadFixture({ activities: Array.from({ length: steps }, (_, index) => step(index)) })
const rowsOf = ({ activities, messages }: OrchestrationThread) =>
  deriveThreadFeedPresentation({
    feed: buildThreadFeed({ activities, messages }),
    latestTurn: null,
    brokenTurns: new Map(),
    activeWorkStartedAt: null,
    expandedTurnIds: new Set(),
    expandedAgentSpawnIds: new Set()
  })
measure(PRESS, "a conversation of 200 steps with long outputs", () => rowsOf(conversation(200)))

let grown = conversation(200)
let steps = 200
measure(FRAME, "a step more of it", () => {
  const payload = { threadId: "t1", activity: step(steps) }
  const change = applyThreadDetailEvent(grown, eventFixture("thread.activity-appended", payload, steps++))
  if (change.kind === "updated") grown = change.thread
  return rowsOf(grown)
})

// A steward with much to decide, and a card more of it.

const readSteward = Schema.decodeUnknownSync(Schema.toCodecJson(VeskoraAssistantSnapshot))
const steward = (cards: number) =>
  JSON.stringify({
    generatedAt: at(cards),
    today: "2026-05-13",
    runtimeStage: "ready",
    patrol: {},
    doing: [],
    doneToday: [],
    routines: [],
    truncated: false,
    ...longSteward(100, 500, Date.parse(at(0))),
    ...(cards > 100 && { waiting: longSteward(cards, 0, Date.parse(at(0))).waiting })
  })
const chatOf = (said: VeskoraAssistantSnapshot) =>
  chatRows({
    snapshot: said,
    messages: said.messages ?? [],
    project: null,
    queuedIds: [],
    expandedIds: new Set(),
    showsSnoozed: false,
    plays: [],
    now: Date.parse(at(0))
  })
const [said, saidNext] = [steward(100), steward(101)].map((text) => readSteward(JSON.parse(text)))
const chat = chatOf(said!)
const cardMore = JSON.stringify(saidNext)
measure(FRAME, "a steward's 100 cards and 500 messages come again, with a card more", () =>
  reuseUnchanged(said, readSteward(JSON.parse(cardMore)))
)
const next = reuseUnchanged(said!, saidNext!)
measure(FRAME, "its rows", () => reusedRows(chat, chatOf(next)))

// Texts.

/** While a text grows, only its last part is drawn again. */
const draw = (blocks: ReadonlyArray<MarkdownNode>, isGrowing: boolean) =>
  nativeMarkdownDocumentRuns(nativeMarkdownDocumentChunks(blocks, isGrowing).at(-1)!.blocks)
const reply = LONG_REPLIES[0]!
const written = textOf(reply, reply.begun)
const more = written + reply.part(reply.begun + 1).slice(0, 40)
const growing = growMarkdown(EMPTY_MARKDOWN, written, false)
measure(PRESS, "a reply of 40 KB", () => draw(growMarkdown(EMPTY_MARKDOWN, written, true).blocks, false))
measure(FRAME, "40 letters more of it", () => draw(growMarkdown(growing, more, false).blocks, true))

/**
 * The limit in milliseconds for texts that only somebody with bad intentions would write: they may be slow, but not freeze
 * the phone.
 */
const SPITEFUL = 1000
const wideTable = `${"|a".repeat(1000)}|\n${"|-".repeat(1000)}|\n${"|a\n".repeat(1000)}`
const growingTable = growMarkdown(EMPTY_MARKDOWN, wideTable, false)
measure(SPITEFUL, "a table of 1,000 short rows below a long one", () =>
  paperBlocks(growMarkdown(EMPTY_MARKDOWN, wideTable, true).blocks)
)
measure(SPITEFUL, "a row more of it", () => growMarkdown(growingTable, `${wideTable}|a\n`, false))

/** Some ten KB that a letter, a contract or a file may hold. Each of these once held a phone up for many seconds. */
const odd = {
  "a letter that was answered forty times": Array.from({ length: 40 }, (_, index) =>
    `${">".repeat(40 - index)} 已收到，请回复。\n`.repeat(10)
  ).join(""),
  "a quotation of 800 lines": "> 甲方应在十日内**支付**价款。\n".repeat(800),
  "thousands of list signs on one line": `${"- ".repeat(8000)}甲`,
  "thousands of signs without a partner": "1.~".repeat(1800),
  "brackets that a program has marked as such": "\\[2026\\] ".repeat(1500),
  "thousands of signs of two kinds": "*_".repeat(8000),
  "thousands of questions in brackets": `甲${"<?".repeat(8000)}`,
  "a line of products": "*a".repeat(6000)
}
for (const [what, text] of Object.entries(odd))
  measure(SPITEFUL, what, () => growMarkdown(EMPTY_MARKDOWN, text, true))

const paragraph = (count: number) =>
  `第 ${count} 段：被告收到货物后未提出异议，**也未支付货款**，故请求判令支付价款。`
const pleading = Array.from({ length: 840 }, (_, index) => paragraph(index + 1)).join("\n\n")
const firstPage = growByPart(EMPTY_MARKDOWN, pleading)
measure(PRESS, "a pleading of 60 pages begins", () =>
  paperBlocks(growByPart(EMPTY_MARKDOWN, pleading).blocks)
)
measure(FRAME, "a page more of it", () => growByPart(firstPage, pleading))

// The relay.

const secret = Uint8Array.from({ length: 32 }, (_, index) => index * 7)
const keyPair = relayKeyPair(secret)
measure(PRESS, "the keys of a connection over the relay", () =>
  deriveRelaySessionKeys(relayKeyPair(secret).privateKey, keyPair.publicKey, {
    deviceId: "phone",
    sessionId: "session",
    phoneRandom: secret,
    desktopRandom: secret
  })
)
