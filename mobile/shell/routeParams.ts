import type { NavigatorScreenParams } from "@react-navigation/native"

// What each route is given. A link gives every value as text; what the app itself passes may be more, and then stays
// out of links (see `query` in the table of routes).

interface CaseChoice {
  readonly environmentId?: string
  readonly projectId?: string
  readonly projectTitle?: string
}

interface ThreadRef {
  readonly environmentId: string
  readonly threadId: string
}

interface ReviewRef {
  readonly environmentId: string
  readonly runId: string
}

export type SettingsParamList = {
  Settings: undefined
  SettingsEnvironments: undefined
  SettingsEnvironmentNew: { readonly mode?: "scan_qr"; readonly accountDesktop?: unknown } | undefined
  SettingsArchive: undefined
  SettingsAppearance: undefined
  SettingsClientStorage: undefined
}

export type NewTaskParamList = {
  NewTask:
    | { readonly selectionMode?: string; readonly environmentId?: string; readonly threadId?: string }
    | undefined
  NewTaskDraft: {
    readonly environmentId: string
    readonly projectId: string
    readonly title?: string
    readonly pendingTaskId?: string
    readonly draftId?: string
  }
  NewTaskEnvironment: { readonly selectionMode?: string } | undefined
  ThreadSettings: undefined
}

export type RootParamList = {
  MainTabs: { readonly tab?: string } | undefined
  Home: { readonly selectEnvironmentId?: string } | undefined
  Threads: undefined
  QuickChats: undefined
  QuickChat: {
    readonly conversationId: string
    readonly initialText?: string
    readonly initialModel?: string
    readonly initialAttachments?: ReadonlyArray<unknown>
    readonly fromList?: boolean
  }
  Steward: (CaseChoice & { readonly showcase?: boolean | string }) | undefined
  Cases: undefined
  Computer: { readonly tab?: string } | undefined
  CaseThreads: { readonly environmentId: string; readonly projectId: string; readonly tab?: string }
  WorkbenchTasks: CaseChoice | undefined
  Calculator: undefined
  CalculatorScene: { readonly scene: string }
  CalculatorResult: { readonly scene: string }
  ContractReview: undefined
  ContractReviewCase: {
    readonly environmentId: string
    readonly mode: "upload" | "case_file"
    readonly attachmentIds?: ReadonlyArray<string>
  }
  ContractReviewCaseFiles: CaseChoice
  ContractReviewRun: ReviewRef
  ContractReviewFinding: ReviewRef & { readonly findingId: string }
  ContractReviewOpinion: ReviewRef
  ImageProcessing: undefined
  ImageProcessingCase: { readonly environmentId: string; readonly mode: "browse" | "store" }
  ImageProcessingCaseFiles: CaseChoice
  ImageProcessingPreview: { readonly environmentId: string }
  ImageProcessingDone: { readonly environmentId: string }
  Thread: ThreadRef & { readonly from?: "list" }
  ThreadFiles: ThreadRef & { readonly origin?: "case" }
  ThreadFile: ThreadRef & {
    readonly fullPath: string
    readonly name?: string
    readonly size?: string
    readonly version?: string
    readonly origin?: "case"
  }
  SettingsSheet:
    | NavigatorScreenParams<{ SettingsContent: NavigatorScreenParams<SettingsParamList> }>
    | undefined
  SettingsLegal: undefined
  Connections: undefined
  ConnectionsNew: { readonly mode?: "scan_qr"; readonly accountDesktop?: unknown } | undefined
  CaptureTodo: CaseChoice | undefined
  CaptureEvent: CaseChoice | undefined
  NewTaskSheet: NavigatorScreenParams<NewTaskParamList> | undefined
  NotFound: undefined
}

declare global {
  // The library's own way to tell every screen which routes there are.
  namespace ReactNavigation {
    interface RootParamList extends AppRootParamList {}
  }
}
type AppRootParamList = RootParamList
