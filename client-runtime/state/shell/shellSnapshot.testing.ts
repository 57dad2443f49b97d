import { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Schema from "effect/Schema"

const decode = Schema.decodeUnknownSync(OrchestrationShellSnapshot)

const at = "2026-01-01T10:00:00.000Z"
const modelSelection = { instanceId: "codex", model: "m" }

/** A list with these cases, and these threads as "thread@case". */
export const shellSnapshotFixture = (
  parts: {
    readonly sequence?: number
    readonly projects?: ReadonlyArray<string>
    readonly threads?: ReadonlyArray<string>
    readonly updatedAt?: string
  } = {}
): OrchestrationShellSnapshot =>
  decode({
    snapshotSequence: parts.sequence ?? 1,
    updatedAt: parts.updatedAt ?? at,
    projects: (parts.projects ?? []).map((id) => ({
      id,
      title: id,
      workspaceRoot: `/cases/${id}`,
      defaultModelSelection: null,
      scripts: [],
      createdAt: at,
      updatedAt: at
    })),
    threads: (parts.threads ?? []).map((text) => {
      const [id, projectId] = text.split("@")
      return {
        id,
        projectId,
        title: id,
        modelSelection,
        runtimeMode: "full-access",
        branch: null,
        worktreePath: null,
        latestTurn: null,
        createdAt: at,
        updatedAt: at,
        session: null,
        latestUserMessageAt: null,
        hasPendingApprovals: false,
        hasPendingUserInput: false,
        hasActionableProposedPlan: false
      }
    })
  })
