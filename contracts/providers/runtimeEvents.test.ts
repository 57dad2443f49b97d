import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { ProviderRuntimeEvent, RuntimeEventRaw } from "./providerRuntimeEvents.ts"
import { ProviderAuthState } from "./providerSetup.ts"
import {
  ProviderConsumeResetCreditInput,
  ProviderUsageLimitsUpdate,
  ServerProviderUsageLimits,
  UsageLimitSourceSnapshots
} from "./providerUsage.ts"
import { UserInputQuestion } from "./runtimeItems.ts"
import { classifyTaskAgentKind } from "./runtimeTasks.ts"
import { TurnTokenUsage } from "./tokenUsage.ts"
import { isToolLifecycleItemType, ToolActivityNativeAppReference } from "./toolActivity.ts"

const decoded = (schema: Schema.ConstraintDecoder<unknown>, value: unknown) =>
  Result.getOrElse(Schema.decodeUnknownResult(schema)(value), (error) => error._tag)

const envelope = { eventId: "e", provider: "codex", threadId: "t", createdAt: "2026-01-01T00:00:00Z" }

const mainAgent = { usageScope: "main_agent", hasSubagents: false }

describe("what an agent reports", () => {
  it.each([
    ["content.delta", { streamKind: "plan_text", delta: "", contentIndex: -1 }, true],
    ["content.delta", { streamKind: "plan_text", delta: "", contentIndex: 1.5 }, false],
    ["turn.proposed.completed", { planMarkdown: "  " }, false],
    ["turn.completed", { state: "completed", stopReason: null }, true],
    ["turn.completed", { state: "completed", errorMessage: null }, false],
    ["item.updated", { status: "completed" }, false],
    ["task.completed", { taskId: "k", status: "stopped", phaseIndex: 0 }, true],
    ["task.updated", { taskId: "k", status: "stopped" }, false],
    ["thread.token-usage.updated", { usage: { usedTokens: 0, maxTokens: 0 } }, false],
    ["hook.completed", { hookId: "h", outcome: "error", exitCode: -1 }, true],
    ["hologram.shown", {}, false]
  ])("%s with %j is read: %s", (type, payload, readable) => {
    const event = { ...envelope, type, payload }
    expect(decoded(ProviderRuntimeEvent, event)).toEqual(readable ? event : "SchemaError")
  })

  it.each([
    ["acp.jsonrpc", true],
    ["acp.myagent.extension", true],
    ["acp.myagent", false],
    ["claude.sdk", false]
  ])("by the protocol %s: %s", (source, known) => {
    expect(Schema.is(RuntimeEventRaw)({ source, payload: null })).toBe(known)
  })

  it.each([
    ["a complete count", TurnTokenUsage, { ...mainAgent, usageStatus: "complete" }, "SchemaError"],
    [
      "no count",
      TurnTokenUsage,
      { ...mainAgent, usageStatus: "unavailable" },
      { ...mainAgent, usageStatus: "unavailable" }
    ],
    [
      "an app's id is trimmed before it is checked",
      ToolActivityNativeAppReference,
      { _tag: "app-id", appId: " com.example.app " },
      { _tag: "app-id", appId: "com.example.app" }
    ],
    [
      "a sign-in says all there is to say",
      ProviderAuthState,
      { instanceId: "codex", phase: "idle", flowId: null, authorizationUrl: null, expiresAt: null },
      "SchemaError"
    ]
  ])("%s", (_, schema, value, expected) => {
    expect(decoded(schema, value)).toEqual(expected)
  })

  it("is a tool only by its exact name", () => {
    expect(["web_search", "Web_Search", "reasoning", 1].map(isToolLifecycleItemType)).toEqual([
      true,
      false,
      false,
      false
    ])
  })

  it("asks for one answer, unless an older agent did not say", () => {
    const question = { id: "q", header: "h", question: "?", options: [] }
    expect(UserInputQuestion.make(question).multiSelect).toBe(false)
    expect(decoded(UserInputQuestion, question)).toEqual(question)
  })

  it.each([
    [{}, "agent"],
    [{ agentId: "  " }, "agent"],
    [{ agentId: "a" }, "background"],
    [{ taskType: "shell" }, "background"],
    [{ taskType: "Shell" }, "agent"],
    [{ taskType: "dream", agentId: "a" }, "background"],
    [{ taskType: "local_workflow", agentId: "a" }, "agent"]
  ] as const)("the task %j is %s work", (task, kind) => {
    expect(classifyTaskAgentKind(task)).toBe(kind)
  })
})

describe("usage limits", () => {
  const window = { id: "w", kind: "weekly", label: "Week", usedPercent: 100 }
  const ofTheFuture = { ...window, kind: "lunar" }
  const limits = { checkedAt: "now", windows: [window] }
  const source = { id: "", kind: "cliproxy", label: "Proxy", checkedAt: "now", accounts: [] }

  it.each([
    [
      "a reading drops windows it does not know",
      ServerProviderUsageLimits,
      { ...limits, windows: [ofTheFuture, window] },
      limits
    ],
    [
      "an agent's own update does not",
      ProviderUsageLimitsUpdate,
      { windows: [ofTheFuture, window] },
      "SchemaError"
    ],
    [
      "sources of another kind go",
      UsageLimitSourceSnapshots,
      [{ ...source, kind: "other" }, source],
      [source]
    ],
    [
      "a credit of a source needs its id",
      ProviderConsumeResetCreditInput,
      { sourceId: "s", accountId: "a" },
      "SchemaError"
    ]
  ])("%s", (_, schema, value, expected) => {
    expect(decoded(schema, value)).toEqual(expected)
  })
})
