import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { FilesystemBrowseEntry } from "@quarnix/contracts/workspace/filesystemBrowse"
import { StackActions, useNavigation } from "@react-navigation/native"
import { useProject } from "../connection/environmentProjects"
import { useCell } from "../connection/useCell"
import { useRouteText } from "../theme/navigation/useRouteText"
import { selectedThreadAtom } from "../thread/creation/threadCreationAtom"

export interface FilesPlace {
  /** The case whose files these are. Null while the case, or the conversation that leads to it, has not been loaded. */
  readonly project: ScopedProject | null
  readonly openFile: (file: FilesystemBrowseEntry) => void
  /** Goes back. If a link has opened the screen, to the case or the conversation. */
  readonly goBack: () => void
}

/** What a screen of files was given: a case, or a conversation of it. */
export const useFilesPlace = (): FilesPlace => {
  const navigation = useNavigation()
  const environmentId = EnvironmentId.make(useRouteText("CaseFiles")("environmentId") ?? "")
  const threadId = useRouteText("ThreadFiles")("threadId")
  const thread = useCell(
    threadId === null ? null : selectedThreadAtom({ environmentId, threadId: ThreadId.make(threadId) })
  )
  const given = useRouteText("CaseFiles")("projectId")
  const projectId = given ?? thread?.projectId ?? null
  const project = useProject(
    projectId === null ? null : { environmentId, projectId: ProjectId.make(projectId) }
  )
  return {
    project,
    openFile: ({ fullPath, name, size }) => {
      const file = { environmentId, fullPath, name, ...(size !== undefined && { size: String(size) }) }
      if (threadId !== null)
        navigation.navigate("ThreadFile", { ...file, threadId, ...(given !== null && { projectId: given }) })
      else if (projectId !== null) navigation.navigate("CaseFile", { ...file, projectId })
    },
    goBack: () => {
      if (navigation.canGoBack()) navigation.goBack()
      else if (threadId !== null)
        navigation.dispatch(StackActions.replace("Thread", { environmentId, threadId }))
      else navigation.dispatch(StackActions.replace("CaseThreads", { environmentId, projectId }))
    }
  }
}
