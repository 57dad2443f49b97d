import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import {
  VeskoraMessageArtifact,
  VeskoraMessageCitation,
  VeskoraMessageMeta,
  VeskoraRunReceipt
} from "./messageMeta.ts"
import { ClientOrchestrationCommand } from "./orchestrationCommands.ts"
import { OrchestrationEvent, OrchestrationEventType } from "./orchestrationEvents.ts"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationDispatchCommandError,
  OrchestrationGetTurnDiffInput,
  OrchestrationGetWorkflowScriptError,
  OrchestrationSearchThreadsInput
} from "./orchestrationMethods.ts"
import { OrchestrationShellSnapshot, OrchestrationThreadDetailSnapshot } from "./orchestrationReadModel.ts"
import { OrchestrationRpcs } from "./orchestrationRpcs.ts"
import { OrchestrationShellStreamItem, OrchestrationThreadStreamItem } from "./orchestrationStreams.ts"
import { ProjectFaviconPath, ProjectIconOverride } from "./projects.ts"
import { OrchestrationCommand } from "./recordedCommands.ts"
import { isProviderSendTurnSupportedImageMimeType } from "./sendTurnLimits.ts"
import { OrchestrationMessage, OrchestrationThreadActivity } from "./threadContents.ts"

const read = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error.message)

const at = "2026-03-01T08:00:00.000Z"

const defaults = { runtimeMode: "full-access", interactionMode: "default" }

const message = {
  id: "m",
  role: "assistant",
  text: "",
  turnId: null,
  streaming: true,
  createdAt: at,
  updatedAt: at
}

/** A thread as a computer wrote it before threads could be pinned, settled or planned. */
const oldThread = {
  id: "t",
  projectId: "p",
  title: " 借款纠纷 ",
  modelSelection: { provider: "codex", model: "m", options: { reasoningEffort: "high" } },
  runtimeMode: "auto",
  branch: null,
  worktreePath: null,
  latestTurn: null,
  createdAt: at,
  updatedAt: at,
  session: null
}

const readThread = {
  ...oldThread,
  title: "借款纠纷",
  modelSelection: {
    instanceId: "codex",
    model: "m",
    options: [{ id: "reasoningEffort", value: "high" }]
  },
  interactionMode: "default",
  pullRequests: [],
  archivedAt: null,
  settledOverride: null,
  settledAt: null
}

describe("snapshots", () => {
  it("reads the list view of an older computer, and of one that sends null where there is nothing", () => {
    const waits = {
      latestUserMessageAt: null,
      hasPendingApprovals: false,
      hasPendingUserInput: false,
      hasActionableProposedPlan: false
    }
    const project = {
      id: "p",
      title: "甲诉乙",
      workspaceRoot: "/cases/1",
      defaultModelSelection: null,
      scripts: [{ id: "s", name: "s", command: "c", icon: "play", runOnWorktreeCreate: false }],
      createdAt: at,
      updatedAt: at
    }
    const snapshot = { snapshotSequence: 7, projects: [project], updatedAt: at }
    expect(read(OrchestrationShellSnapshot, { ...snapshot, threads: [{ ...oldThread, ...waits }] })).toEqual({
      ...snapshot,
      threads: [{ ...readThread, ...waits }]
    })

    const noProjectExtras = {
      repositoryIdentity: null,
      defaultThreadEnvMode: null,
      faviconPath: null,
      projectIcon: null
    }
    const noThreadExtras = {
      linkedPullRequest: null,
      branchPullRequest: null,
      unsettledAt: null,
      snoozedUntil: null,
      snoozedAt: null,
      pinnedAt: null,
      pinOrderKey: null,
      activeOrderKey: null,
      titleRegeneration: null,
      backgroundLiveness: null,
      planProgress: null
    }
    const newer = {
      ...snapshot,
      projects: [{ ...project, ...noProjectExtras }],
      threads: [{ ...readThread, ...waits, ...noThreadExtras }]
    }
    expect(read(OrchestrationShellSnapshot, newer)).toEqual(newer)
  })

  it("reads a thread of another age, and never takes an unknown mode for one that may do more", () => {
    const said = {
      id: "m",
      role: "user",
      text: "请看借条",
      turnId: null,
      streaming: false,
      createdAt: at,
      updatedAt: at
    }
    const thread = {
      ...oldThread,
      runtimeMode: "supervised",
      deletedAt: null,
      messages: [said, { ...said, id: "n", role: "reviewer", text: null }, { ...said, id: null }],
      activities: [],
      checkpoints: [],
      session: { status: "dreaming" }
    }
    expect(read(OrchestrationThreadDetailSnapshot, { snapshotSequence: 7, thread })).toMatchObject({
      thread: {
        title: "借款纠纷",
        runtimeMode: "approval-required",
        messages: [said, { id: "n", role: "assistant", text: "" }],
        session: null
      }
    })
  })

  it("reads a thread whose contents say no more than they must", () => {
    const session = {
      threadId: "t",
      status: "idle",
      providerName: null,
      activeTurnId: null,
      lastError: null,
      updatedAt: at
    }
    const plan = { id: "p", turnId: null, planMarkdown: "一", createdAt: at, updatedAt: at }
    const pullRequest = { host: "h", repository: "o/r", number: 1, url: "u", source: "agent", linkedAt: at }
    const state = {
      state: "open",
      title: "t",
      headBranch: "h",
      baseBranch: "b",
      isDraft: false,
      updatedAt: null,
      syncedAt: at
    }
    const stateOfNothing = {
      closedAt: null,
      mergedAt: null,
      author: null,
      reviewDecision: null,
      checksState: null
    }
    const thread = {
      ...readThread,
      deletedAt: null,
      latestTurn: {
        turnId: "1",
        state: "running",
        requestedAt: at,
        startedAt: null,
        completedAt: null,
        assistantMessageId: null
      },
      messages: [],
      activities: [
        { id: "a", tone: "info", kind: "k", summary: "s", payload: null, turnId: null, createdAt: at }
      ],
      checkpoints: [
        {
          turnId: "1",
          checkpointTurnCount: 0,
          checkpointRef: "c",
          status: "missing",
          files: [],
          assistantMessageId: null,
          completedAt: at
        }
      ],
      pullRequests: [
        { ...pullRequest, snapshot: null, stack: null },
        { ...pullRequest, snapshot: state, stack: null },
        { ...pullRequest, snapshot: { ...state, ...stateOfNothing }, stack: null }
      ]
    }
    const page = { beforeCursor: null, hasMore: false, snapshotSequence: 1 }
    expect(
      read(OrchestrationThreadDetailSnapshot, {
        snapshotSequence: 1,
        thread: { ...thread, session, proposedPlans: [plan] },
        page
      })
    ).toEqual({
      snapshotSequence: 1,
      thread: {
        ...thread,
        session: { ...session, runtimeMode: "full-access" },
        proposedPlans: [{ ...plan, implementedAt: null, implementationThreadId: null }]
      },
      page
    })
  })

  it("reads a thread of a newer computer, without what it does not know", () => {
    const citation = { marker: " [1]", sourceId: "s", label: "合同" }
    const receipt = { model: "m", inputTokens: "12", outputTokens: 3 }
    const contents = { deletedAt: null, activities: [], checkpoints: [] }
    const newer = {
      ...message,
      mood: "calm",
      attachments: [{ type: "audio", id: "a", name: "庭审.m4a", mimeType: "audio/mp4", sizeBytes: 9 }],
      veskora: {
        v: 3,
        steering: null,
        citations: [{ ...citation, kind: "statute" }, 4],
        runReceipt: receipt,
        artifacts: "none"
      }
    }
    const { mood: _, ...known } = newer
    expect(
      read(OrchestrationThreadDetailSnapshot, {
        snapshotSequence: 1,
        thread: { ...oldThread, ...contents, messages: [newer], weather: "rain" }
      })
    ).toEqual({
      snapshotSequence: 1,
      thread: {
        ...readThread,
        ...contents,
        proposedPlans: [],
        messages: [{ ...known, veskora: { v: 3, citations: [citation] } }]
      }
    })
  })

  it.each([
    ["a message whose product data is nonsense", OrchestrationMessage, { ...message, veskora: "x" }, message],
    ["an icon path with a query", ProjectFaviconPath, "a.png?1", expect.stringContaining("RegExp")],
    ["an icon path in capitals", ProjectFaviconPath, " A.PNG ", "A.PNG"],
    [
      "a doubled hyphen",
      ProjectIconOverride,
      { kind: "lucide", name: "a--b", color: "red" },
      expect.stringContaining("RegExp")
    ],
    [
      "an activity without its payload",
      OrchestrationThreadActivity,
      { id: "a", tone: "info", kind: "k", summary: "s", turnId: null, createdAt: at },
      expect.stringContaining(`"payload"`)
    ]
  ])("%s", (_, schema, value, expected) => {
    expect(read(schema, value)).toEqual(expected)
  })
})

describe("what the product adds to a message", () => {
  const citation = { marker: "[1]", sourceId: "s", label: "合同" }
  const receipt = { model: "m", inputTokens: 1, outputTokens: 2 }
  const artifact = { id: "a", title: "t", path: "/a.docx" }

  it.each([
    ["citation", VeskoraMessageCitation, citation, { kind: "attachment", excerpt: "第三条", path: "/a" }],
    [
      "receipt",
      VeskoraRunReceipt,
      receipt,
      { provider: "p", cacheReadTokens: 3, reasoningTokens: 4, costLabel: "¥1" }
    ],
    [
      "file",
      VeskoraMessageArtifact,
      artifact,
      { projectId: "p", kind: "document", version: 2, updatedAt: at }
    ],
    [
      "whole",
      VeskoraMessageMeta,
      {},
      {
        v: 1,
        steering: true,
        pageContextLabel: "工作台",
        citations: [citation],
        runReceipt: receipt,
        artifacts: [artifact],
        segment: { index: 0, final: true }
      }
    ]
  ])("%s: what has a later form is left out, and the rest stays", (_, schema, needed, extras) => {
    const record = { ...needed, ...extras }
    expect(read(schema, record)).toEqual(record)
    for (const key of Object.keys(extras)) {
      expect(read(schema, { ...record, [key]: {} })).toEqual({ ...record, [key]: undefined })
    }
  })
})

describe("events", () => {
  const event = {
    sequence: 1,
    eventId: "e",
    aggregateKind: "thread",
    aggregateId: "t",
    occurredAt: at,
    commandId: null,
    causationEventId: null,
    correlationId: null,
    metadata: { origin: {} }
  }
  const created = {
    threadId: "t",
    projectId: "p",
    title: "t",
    modelSelection: readThread.modelSelection,
    branch: null,
    worktreePath: null,
    createdAt: at,
    updatedAt: at
  }
  const { id: messageId, ...said } = message

  it("has a payload for every type", () => {
    expect(OrchestrationEvent.members.map((member) => member.fields.type.literal)).toEqual(
      OrchestrationEventType.literals
    )
  })

  it.each([
    ["thread.interaction-mode-set", { threadId: "t", updatedAt: at }, { interactionMode: "default" }],
    ["thread.runtime-mode-set", { threadId: "t", updatedAt: at }, "runtimeMode"],
    ["thread.unsettled", { threadId: "t", reason: "activity", updatedAt: at }, {}],
    ["thread.created", created, defaults],
    [
      "thread.message-sent",
      { ...said, threadId: "t", messageId, veskora: "x" },
      // A `veskora` that can't be read is left out.
      { veskora: undefined }
    ],
    ["thread.turn-start-requested", { threadId: "t", messageId: "m", createdAt: at }, defaults],
    [
      "thread.meta-updated",
      {
        threadId: "t",
        activeOrderKey: null,
        titleRegeneration: null,
        branch: null,
        worktreePath: null,
        linkedPullRequest: null,
        branchPullRequest: null,
        updatedAt: at
      },
      {}
    ],
    ["thread.evaporated", { threadId: "t" }, "type"]
  ])("%s", (type, payload, filled) => {
    const item = { kind: "event", event: { ...event, type, payload } }
    expect(read(OrchestrationThreadStreamItem, item)).toEqual(
      typeof filled === "string"
        ? expect.stringContaining(`"${filled}"`)
        : { ...item, event: { ...item.event, payload: { ...payload, ...filled } } }
    )
  })
})

const command = (type: string, fields: object) => ({ type, commandId: "c", threadId: "t", ...fields })

describe("commands", () => {
  const inline = {
    type: "image",
    name: "a.png",
    mimeType: "image/png",
    sizeBytes: 1,
    dataUrl: "data:image/png;base64,AA=="
  }
  const stored = { type: "image", id: "a", name: "a.png", mimeType: "image/png", sizeBytes: 1 }
  const turn = (attachment: object, modes: object) =>
    command("thread.turn.start", {
      message: { messageId: "m", role: "user", text: "", attachments: [attachment] },
      ...modes,
      createdAt: at
    })
  const modes = { runtimeMode: "auto", interactionMode: "plan" }

  it.each([
    [
      "an image that brings its bytes",
      ClientOrchestrationCommand,
      turn({ ...inline, id: "a" }, modes),
      turn(inline, modes)
    ],
    ["a stored image", ClientOrchestrationCommand, turn(stored, modes), turn(stored, modes)],
    ["a turn without its modes", ClientOrchestrationCommand, turn(stored, {}), "runtimeMode"],
    ["a recorded turn without its modes", OrchestrationCommand, turn(stored, {}), turn(stored, defaults)],
    ["a recorded turn with an image that brings its bytes", OrchestrationCommand, turn(inline, modes), "id"],
    [
      "the computer's own command, from a client",
      ClientOrchestrationCommand,
      command("thread.revert.complete", { turnCount: 1, createdAt: at }),
      "type"
    ],
    [
      "the computer's own command",
      OrchestrationCommand,
      command("thread.revert.complete", { turnCount: 1, createdAt: at }),
      command("thread.revert.complete", { turnCount: 1, createdAt: at })
    ],
    [
      "a title both given and asked for",
      ClientOrchestrationCommand,
      command("thread.meta.update", { title: "x", regenerateTitle: true }),
      "title and regenerateTitle cannot be specified together"
    ],
    [
      "a title not asked for",
      ClientOrchestrationCommand,
      command("thread.meta.update", { regenerateTitle: false }),
      "regenerateTitle"
    ]
  ])("%s", (_, schema, value, expected) => {
    expect(read(schema, value)).toEqual(
      typeof expected === "string" ? expect.stringContaining(expected) : expected
    )
  })

  it("clients have 27 of them, and a computer records 39", () => {
    expect([ClientOrchestrationCommand.members.length, OrchestrationCommand.members.length]).toEqual([27, 39])
  })
})

describe("methods", () => {
  it("declares each method of the table once", () => {
    expect([...OrchestrationRpcs.requests.keys()].toSorted()).toEqual(
      Object.values(ORCHESTRATION_WS_METHODS).toSorted()
    )
  })

  it.each([
    [
      "a range turned round",
      OrchestrationGetTurnDiffInput,
      { threadId: "t", fromTurnCount: 3, toTurnCount: 2 },
      false
    ],
    [
      "an empty range",
      OrchestrationGetTurnDiffInput,
      { threadId: "t", fromTurnCount: 2, toTurnCount: 2 },
      true
    ],
    ["one letter among blanks", OrchestrationSearchThreadsInput, { query: "  a  " }, false],
    ["a limit of 51", OrchestrationSearchThreadsInput, { query: "ab", limit: 51 }, false],
    [
      "a marker with more than it needs",
      OrchestrationShellStreamItem,
      { kind: "synchronized", sequence: 4 },
      true
    ],
    [
      "a change without its place",
      OrchestrationShellStreamItem,
      { kind: "thread-removed", threadId: "t" },
      false
    ]
  ])("%s", (_, schema, value, reads) => {
    expect(
      Result.isSuccess(Schema.decodeUnknownResult(schema as Schema.ConstraintDecoder<unknown>)(value))
    ).toBe(reads)
  })

  it("sends an error's message only where it is a field", () => {
    const script = new OrchestrationGetWorkflowScriptError({ reason: "not-js", scriptPath: "/a" })
    expect(script.message).toBe("Resolved script is not a .js file.")
    expect(Schema.encodeSync(OrchestrationGetWorkflowScriptError)(script)).toEqual({
      _tag: "OrchestrationGetWorkflowScriptError",
      reason: "not-js",
      scriptPath: "/a"
    })
    const refused = { _tag: "OrchestrationDispatchCommandError", message: "No such thread." }
    const error = Schema.decodeUnknownSync(OrchestrationDispatchCommandError)(refused)
    expect(error.message).toBe("No such thread.")
    expect(Schema.encodeSync(OrchestrationDispatchCommandError)(error)).toEqual(refused)
  })

  it("takes an image type in any case, but without parameters", () => {
    expect(
      ["IMAGE/PNG", "image/heic", "image/jpeg ", "image/jpeg; q=1"].map(
        isProviderSendTurnSupportedImageMimeType
      )
    ).toEqual([true, false, false, false])
  })
})
