import type { CaseRef } from "../frame/navigation/selectedCase"
import type { Feature } from "../theme/navigation/feature"

interface ThreadRef {
  readonly environmentId: string
  readonly threadId: string
}

interface FileRef {
  /** As the computer lists it. */
  readonly fullPath: string
  readonly name?: string
  readonly size?: string
  readonly version?: string
}

/** The files of a case, opened from the case or from one of its conversations. Going back leads there again. */
export const caseFiles: Feature<{
  CaseFiles: CaseRef
  CaseFile: CaseRef & FileRef
  ThreadFiles: ThreadRef
  /** Set if the file lies in another case than the conversation. */
  ThreadFile: ThreadRef & FileRef & { readonly projectId?: string }
  KeptPapers: undefined
  KeptPaper: {
    readonly environmentId: string
    readonly folder?: string | undefined
    readonly fullPath: string
  }
}> = {
  routes: {
    CaseFiles: {
      path: "cases/:environmentId/:projectId/files",
      screen: () => import("./folders/CaseFilesTreeScreen")
    },
    CaseFile: {
      path: "cases/:environmentId/:projectId/files/view",
      query: ["fullPath", "name", "size", "version"],
      screen: () => import("./viewer/CaseFileScreen")
    },
    ThreadFiles: {
      path: "threads/:environmentId/:threadId/files",
      screen: () => import("./folders/CaseFilesTreeScreen")
    },
    ThreadFile: {
      path: "threads/:environmentId/:threadId/files/view",
      query: ["projectId", "fullPath", "name", "size", "version"],
      screen: () => import("./viewer/CaseFileScreen")
    },
    KeptPapers: { path: "papers", screen: () => import("./papers/KeptPapersScreen") },
    KeptPaper: {
      path: "papers/:environmentId/view",
      query: ["folder", "fullPath"],
      screen: () => import("./viewer/KeptPaperScreen")
    }
  },
  workers: [() => import("./papers/DeletedCaseFollower")],
  cleaners: [() => import("./caseFilesCleaner")]
}
