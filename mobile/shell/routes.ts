/** How a route is shown before its screen says otherwise. */
export interface RouteDescription {
  /** Below the link's prefix. Left out: no link leads here, because what it needs fits into none. */
  readonly path?: string
  /** Without one the route has no header: its screen draws what it needs. */
  readonly title?: string
  /** The main screens lead nowhere back. */
  readonly isRoot?: true
  readonly presentation?: "card" | "fullScreenModal"
  /** Parameters that may stand in a link beside those of the path. All others stay out of it. */
  readonly query?: ReadonlyArray<string>
}

const CASE_CHOICE = ["environmentId", "projectId", "projectTitle"]

const routes = <const Routes extends Readonly<Record<string, RouteDescription>>>(table: Routes): Routes =>
  table

export const ROOT_ROUTES = routes({
  MainTabs: { path: "", query: ["tab"] },
  Home: { path: "chat", title: "会话", isRoot: true, query: ["selectEnvironmentId"] },
  Threads: { path: "conversations", title: "会话", isRoot: true },
  QuickChats: { path: "quick", title: "快问快答" },
  QuickChat: { path: "quick/:conversationId", title: "快问快答", query: ["fromList"] },
  Steward: { path: "steward", presentation: "card", query: ["projectId", "projectTitle", "showcase"] },
  Cases: { path: "cases", title: "案件", isRoot: true },
  Computer: { path: "computer", title: "电脑", isRoot: true, query: ["tab"] },
  CaseThreads: { path: "cases/:environmentId/:projectId", title: "案件", query: ["tab"] },
  WorkbenchTasks: { path: "workbench/tasks", title: "待办", query: ["environmentId", "projectId"] },
  Calculator: { path: "tools/calculator", title: "计算器" },
  CalculatorScene: { path: "tools/calculator/:scene", title: "计算器" },
  CalculatorResult: { path: "tools/calculator/:scene/result", title: "计算结果" },
  ContractReview: { path: "tools/contract-review", title: "合同审查" },
  ContractReviewCase: { title: "合同审查" },
  ContractReviewCaseFiles: {},
  ContractReviewRun: { path: "tools/contract-review/:environmentId/:runId", title: "合同审查" },
  ContractReviewFinding: {
    path: "tools/contract-review/:environmentId/:runId/finding/:findingId",
    title: "合同审查"
  },
  ContractReviewOpinion: { path: "tools/contract-review/:environmentId/:runId/opinion", title: "审查意见书" },
  ImageProcessing: { path: "tools/image-processing", title: "图片处理" },
  ImageProcessingCase: { title: "图片处理" },
  ImageProcessingCaseFiles: {},
  ImageProcessingPreview: {
    path: "tools/image-processing/preview",
    title: "排版预览",
    query: ["environmentId"]
  },
  ImageProcessingDone: { path: "tools/image-processing/done", title: "图片处理", query: ["environmentId"] },
  Thread: { path: "threads/:environmentId/:threadId", query: ["from"] },
  ThreadFiles: { path: "threads/:environmentId/:threadId/files", title: "案卷文件", query: ["origin"] },
  ThreadFile: {
    path: "threads/:environmentId/:threadId/files/view",
    title: "案卷文件",
    query: ["fullPath", "name", "size", "version", "origin"]
  },
  SettingsLegal: { path: "settings/legal", title: "法律信息", presentation: "fullScreenModal" },
  Connections: { path: "connections", presentation: "card" },
  ConnectionsNew: { path: "connections/new", presentation: "card", query: ["mode"] },
  CaptureTodo: { path: "capture/todo", presentation: "card", query: CASE_CHOICE },
  CaptureEvent: { path: "capture/event", presentation: "card", query: CASE_CHOICE },
  NotFound: { path: "*" }
})

export const SETTINGS_ROUTES = routes({
  Settings: { path: "", title: "我的" },
  SettingsEnvironments: { path: "environments", title: "电脑" },
  SettingsEnvironmentNew: { path: "environment-new", query: ["mode"] },
  SettingsArchive: { path: "archive", title: "已归档会话" },
  SettingsAppearance: { path: "appearance", title: "外观" },
  SettingsClientStorage: { path: "client-storage", title: "本地存储" }
})

export const NEW_TASK_ROUTES = routes({
  NewTask: { path: "", title: "选择案件", query: ["selectionMode", "environmentId", "threadId"] },
  NewTaskDraft: {
    path: "draft",
    title: "",
    query: ["environmentId", "projectId", "title", "pendingTaskId", "draftId"]
  },
  NewTaskEnvironment: { path: "draft/environment", title: "电脑", query: ["selectionMode"] },
  ThreadSettings: { path: "draft/settings", presentation: "card" }
})

export type RouteName = keyof typeof ROOT_ROUTES | keyof typeof SETTINGS_ROUTES | keyof typeof NEW_TASK_ROUTES

const ALL_ROUTES: Readonly<Record<string, RouteDescription>> = {
  ...ROOT_ROUTES,
  ...SETTINGS_ROUTES,
  ...NEW_TASK_ROUTES
}

const pathParameters = (path = "") => [...path.matchAll(/:([^/?]+)/g)].map(([, name]) => name)

/** The parameters of a route that its link carries. */
export const linkParameters = (
  name: string,
  params: object | undefined
): Record<string, unknown> | undefined => {
  const { path, query = [] } = ALL_ROUTES[name] ?? {}
  const carried = [...pathParameters(path), ...query]
  const kept = Object.entries(params ?? {}).filter(
    ([key, value]) => carried.includes(key) && value !== undefined
  )
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}
