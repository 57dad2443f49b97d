export const at = (minute: number) => new Date(Date.UTC(2026, 2, 1, 8, minute)).toISOString()

const threadShell = (index: number) => ({
  id: `3f1d2c4e-0000-4000-8000-${String(index).padStart(12, "0")}`,
  projectId: `project-${index % 40}`,
  title: `民间借贷纠纷：第 ${index} 次沟通`,
  modelSelection: {
    instanceId: "codex",
    model: "gpt-5.6-sol",
    options: [{ id: "reasoningEffort", value: "high" }]
  },
  runtimeMode: "full-access",
  interactionMode: "default",
  branch: null,
  worktreePath: null,
  pullRequests: [],
  latestTurn: {
    turnId: `turn-${index}`,
    state: "completed",
    requestedAt: at(index),
    startedAt: at(index),
    completedAt: at(index + 1),
    assistantMessageId: `message-${index}`
  },
  createdAt: at(index),
  updatedAt: at(index + 1),
  archivedAt: null,
  settledOverride: null,
  settledAt: null,
  snoozedUntil: null,
  pinnedAt: null,
  session: {
    threadId: `3f1d2c4e-0000-4000-8000-${String(index).padStart(12, "0")}`,
    status: "ready",
    providerName: "codex",
    providerInstanceId: "codex",
    runtimeMode: "full-access",
    activeTurnId: null,
    lastError: null,
    updatedAt: at(index + 1)
  },
  latestUserMessageAt: at(index),
  hasPendingApprovals: false,
  hasPendingUserInput: false,
  hasActionableProposedPlan: false
})

const project = (index: number) => ({
  id: `project-${index}`,
  title: `（2026）沪 01 民初 ${index} 号`,
  workspaceRoot: `/Users/lawyer/案件/${index}`,
  defaultModelSelection: null,
  scripts: [],
  createdAt: at(index),
  updatedAt: at(index)
})

/** What a computer sends of all its cases and conversations, as JSON has it. */
export const encodedShellSnapshot = (threads: number) => ({
  snapshotSequence: 90_000,
  projects: Array.from({ length: 40 }, (_, index) => project(index)),
  threads: Array.from({ length: threads }, (_, index) => threadShell(index)),
  updatedAt: at(0)
})
