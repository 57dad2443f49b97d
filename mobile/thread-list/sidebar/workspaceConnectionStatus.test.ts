import type { EnvironmentShellSummary } from "@quarnix/client-runtime/state/shell/shellAtoms"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { projectWorkspaceState, type WorkspaceEnvironment } from "../../connection/computers/workspaceState"
import { targetedConnectionStatusPresentation } from "./workspaceConnectionStatus"

const computer = (name: string, state: Partial<WorkspaceEnvironment> = {}): WorkspaceEnvironment => ({
  environmentId: EnvironmentId.make(name),
  environmentLabel: name,
  fullName: name,
  ownName: name,
  displayUrl: "",
  isRelayManaged: false,
  relayOnly: false,
  connectionState: "connected",
  connectionError: null,
  connectionErrorTraceId: null,
  connectionBlockedReason: null,
  ...state
})

const back = { connectionState: "reconnecting" } as const
const failing = { connectionState: "error", connectionError: "电脑拒绝了连接。" } as const
const english = { connectionState: "error", connectionError: "socket hang up while reading" } as const
const replaced = { connectionState: "error", connectionBlockedReason: "replaced" } as const
const away = { connectionState: "available" } as const

const synchronizing = { hasSynchronizingShell: true }
const office: HomeConversationTarget = { kind: "computer", environmentId: "Office" }

interface Given {
  readonly offline?: true
  readonly shells?: Partial<EnvironmentShellSummary>
  readonly target?: HomeConversationTarget
}

it.each<[string | null, boolean, ReadonlyArray<WorkspaceEnvironment>, Given]>([
  [null, false, [computer("Office"), computer("Home", away)], {}],
  ["未连接", false, [computer("Office", away)], {}],
  ["正在重新连接 Office", true, [computer("Office", back)], {}],
  ["正在重新连接 2 个电脑", true, [computer("Office", back), computer("Home", back)], {}],
  ["正在重新连接 Office", false, [computer("Office", back), computer("Home", failing)], {}],
  ["电脑拒绝了连接。", false, [computer("Office", failing)], {}],
  ["连接失败", false, [computer("Office", english)], {}],
  ["正在同步会话…", true, [computer("Office")], { shells: synchronizing }],
  ["正在加载会话…", true, [computer("Office")], { shells: { ...synchronizing, isWhole: false } }],
  ["这台电脑正在被另一部手机使用", false, [computer("Office", replaced), computer("Home", back)], {}],
  ["当前处于离线状态", false, [computer("Office", replaced), computer("Home", failing)], { offline: true }],
  [null, false, [computer("Office"), computer("Home", failing)], { target: office }],
  ["未连接", false, [computer("Office", away), computer("Home")], { target: office }],
  [null, false, [computer("Office", back)], { target: { kind: "quick" } }],
  ["当前处于离线状态", false, [computer("Office", back)], { target: { kind: "quick" }, offline: true }]
])("says %s (waiting: %s)", (label, showsProgress, environments, { offline, shells, target }) => {
  const state = projectWorkspaceState({
    isReady: true,
    networkStatus: offline ? "offline" : "online",
    environments,
    shellSummary: { isWhole: true, hasSynchronizingShell: false, ...shells } as EnvironmentShellSummary
  })
  expect(targetedConnectionStatusPresentation(state, environments, target)).toEqual(
    label === null ? null : { label, showsProgress }
  )
})
