import { CommandId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { ClientOrchestrationCommand } from "@quarnix/contracts/orchestration/orchestrationCommands"
import { symlinkSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { afterEach, beforeEach, describe, expect, it } from "vitest"
import { openStore, type Store } from "../../store.ts"
import { temporaryFolder } from "../../temporaryFolder.testing.ts"
import type { Computer } from "../computer.ts"
import { OFFICE_COMPUTER } from "../computerIdentity.ts"
import { openComputer } from "../openComputer.ts"
import { DEFAULT_MODEL } from "./seedConversations.ts"

type Sent = ClientOrchestrationCommand extends infer Command
  ? Command extends ClientOrchestrationCommand
    ? Omit<Command, "commandId">
    : never
  : never

const projectId = ProjectId.make("case")
const threadId = ThreadId.make("thread")
const createdAt = "2026-03-02T09:00:00.000Z"
const later = "2099-01-01T00:00:00.000Z"

let data: string
let store: Store
let computer: Computer
let commands: number

const send = (command: Sent, commandId = `command-${commands++}`) =>
  computer.dispatch({ ...command, commandId: CommandId.make(commandId) } as ClientOrchestrationCommand)

const thread = () => computer.orchestration.threads.get(threadId)

beforeEach(() => {
  commands = 0
  data = temporaryFolder()
  store = openStore(data)
  computer = openComputer(store, data, OFFICE_COMPUTER)
  send({
    type: "project.create",
    projectId,
    title: "借款纠纷",
    workspaceRoot: "借款纠纷",
    createWorkspaceRootIfMissing: true,
    createdAt
  })
  send({
    type: "thread.create",
    threadId,
    projectId,
    title: "核对金额",
    modelSelection: DEFAULT_MODEL,
    runtimeMode: "full-access",
    interactionMode: "default",
    branch: null,
    worktreePath: null,
    createdAt
  })
})

afterEach(() => {
  store.close()
})

const ask: Sent = {
  type: "thread.turn.start",
  threadId,
  message: { messageId: "message" as never, role: "user", text: "金额对吗？", attachments: [] },
  runtimeMode: "approval-required",
  interactionMode: "plan",
  createdAt
}
const settle: Sent = { type: "thread.settle", threadId }
const snooze: Sent = { type: "thread.snooze", threadId, snoozedUntil: later }
const pullRequest = { host: "Code.Example", repository: "firm/site", number: 7 }
const link: Sent = {
  type: "thread.pull-request.link",
  threadId,
  ...pullRequest,
  url: "https://code.example/firm/site/7",
  source: "manual"
}

it.each<[string, ReadonlyArray<Sent>, object]>([
  ["settles", [settle], { settledOverride: "settled" }],
  [
    "takes back into work",
    [settle, { type: "thread.unsettle", threadId, reason: "user" }],
    { settledOverride: "active", settledAt: null }
  ],
  ["snoozes", [snooze], { snoozedUntil: later }],
  ["wakes", [snooze, { type: "thread.unsnooze", threadId, reason: "user" }], { snoozedUntil: null }],
  [
    "pins, which also wakes and takes back into work",
    [settle, snooze, { type: "thread.pin", threadId, orderKey: "b" }],
    { pinnedAt: expect.any(String), pinOrderKey: "b", settledOverride: "active", snoozedUntil: null }
  ],
  [
    "reorders pins",
    [
      { type: "thread.pin", threadId },
      { type: "thread.pin.reorder", threadId, orderKey: "a" }
    ],
    { pinOrderKey: "a" }
  ],
  [
    "unpins",
    [
      { type: "thread.pin", threadId, orderKey: "b" },
      { type: "thread.unpin", threadId }
    ],
    { pinnedAt: null, pinOrderKey: null }
  ],
  [
    "reorders what is active",
    [{ type: "thread.active.reorder", threadId, orderKey: "m" }],
    { activeOrderKey: "m" }
  ],
  [
    "archives and brings back",
    [
      { type: "thread.archive", threadId },
      { type: "thread.unarchive", threadId }
    ],
    { archivedAt: null }
  ],
  ["renames", [{ type: "thread.meta.update", threadId, title: "利息" }], { title: "利息" }],
  [
    "links the same pull request once, however its host is written",
    [link, { ...link, host: "code.example" } as Sent],
    { pullRequests: [expect.objectContaining({ host: "code.example" })] }
  ],
  [
    "unlinks a pull request",
    [link, { type: "thread.pull-request.unlink", threadId, ...pullRequest }],
    { pullRequests: [] }
  ],
  [
    "changes how much the agent may do",
    [
      { type: "thread.runtime-mode.set", threadId, runtimeMode: "auto", createdAt },
      { type: "thread.interaction-mode.set", threadId, interactionMode: "plan", createdAt }
    ],
    { runtimeMode: "auto", interactionMode: "plan" }
  ],
  [
    "takes back into work what is asked about again",
    [settle, snooze, ask],
    {
      settledOverride: null,
      snoozedUntil: null,
      runtimeMode: "approval-required",
      messages: [expect.objectContaining({ id: "message", text: "金额对吗？", streaming: false })]
    }
  ]
])("%s", (_, sent, expected) => {
  for (const command of sent) send(command)
  expect(thread()).toMatchObject(expected)
})

it("answers a repeated command with its first sequence, also after a restart, and changes nothing", () => {
  const rename: Sent = { type: "thread.meta.update", threadId, title: "利息" }
  const receipt = send(rename, "once")
  send({ type: "thread.meta.update", threadId, title: "本金" })
  expect(send(rename, "once")).toEqual(receipt)

  const before = computer.orchestration.wholeSnapshot()
  computer = openComputer(store, data, OFFICE_COMPUTER)
  expect(send(rename, "once")).toEqual(receipt)
  expect({ ...computer.orchestration.wholeSnapshot(), updatedAt: before.updatedAt }).toEqual(before)
  expect(thread()?.title).toBe("本金")
})

it("keeps archived conversations apart, with their cases", () => {
  send({ type: "thread.archive", threadId })
  const { orchestration } = computer
  expect(orchestration.shellSnapshot().threads).toEqual([])
  expect(orchestration.shellSnapshot(true)).toMatchObject({
    projects: [{ id: projectId }],
    threads: [{ id: threadId }]
  })
})

describe("refuses, and changes nothing", () => {
  it.each<[string, Sent]>([
    ["a deleted conversation", { type: "thread.settle", threadId: ThreadId.make("gone") }],
    ["a time that has passed", { type: "thread.snooze", threadId, snoozedUntil: createdAt }],
    [
      "an answer that nobody waits for",
      { type: "thread.approval.respond", threadId, requestId: "r" as never, decision: "accept", createdAt }
    ],
    ["to delete a case with conversations", { type: "project.delete", projectId }],
    [
      "a case outside the folder of cases",
      { type: "project.meta.update", projectId, workspaceRoot: "../.." }
    ],
    [
      "a case behind a link that leads out",
      { type: "project.meta.update", projectId, workspaceRoot: "link" }
    ],
    [
      "a conversation that would need a branch, with the conversation itself",
      {
        ...ask,
        threadId: ThreadId.make("new"),
        bootstrap: {
          createThread: {
            projectId,
            title: "新对话",
            modelSelection: DEFAULT_MODEL,
            runtimeMode: "full-access",
            interactionMode: "default",
            branch: null,
            worktreePath: null,
            createdAt
          },
          prepareWorktree: { projectCwd: "/", baseBranch: "main" }
        }
      } as Sent
    ]
  ])("%s", (_, command) => {
    symlinkSync(tmpdir(), path.join(computer.caseFolders.root, "link"))
    const before = computer.orchestration.sequence
    expect(() => send(command)).toThrow(/[。]$/)
    expect(computer.orchestration.sequence).toBe(before)
  })
})
