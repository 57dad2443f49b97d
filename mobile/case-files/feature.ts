import type { Feature } from "../theme/navigation/feature"

interface ThreadRef {
  readonly environmentId: string
  readonly threadId: string
  readonly origin?: "case"
}

export const caseFiles: Feature<{
  ThreadFiles: ThreadRef
  ThreadFile: ThreadRef & {
    /** As the computer lists it. */
    readonly fullPath: string
    readonly name?: string
    readonly size?: string
    readonly version?: string
  }
}> = {
  routes: {
    ThreadFiles: {
      path: "threads/:environmentId/:threadId/files",
      query: ["origin"],
      screen: () => import("./folders/ThreadFilesTreeScreen")
    },
    ThreadFile: {
      path: "threads/:environmentId/:threadId/files/view",
      query: ["fullPath", "name", "size", "version", "origin"],
      screen: () => import("./viewer/ThreadFileScreen")
    }
  },
  cleaners: [() => import("./caseFilesCleaner")]
}
