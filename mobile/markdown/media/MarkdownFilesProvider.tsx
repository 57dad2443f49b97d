import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { type ReactNode, useMemo } from "react"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { useProject } from "../../connection/environmentProjects"
import { useThreadShell } from "../../connection/environmentThreadShells"
import { MarkdownFilesContext } from "./markdownFiles"
import { FileOpener } from "./opening/FileOpener"
import type { OpenedFile } from "./opening/openedFile"

interface MarkdownFilesProviderProps {
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  readonly children: ReactNode
}

/** Lets the texts inside it open the files that they name in this conversation's case. */
export function MarkdownFilesProvider({ children, environmentId, threadId }: MarkdownFilesProviderProps) {
  const navigation = useNavigation()
  const thread = useThreadShell({ environmentId, threadId })
  const project = useProject(thread === null ? null : { environmentId, projectId: thread.projectId })
  const workspaceRoot = thread?.worktreePath ?? project?.workspaceRoot ?? null
  // An answer that the phone got without a computer can name paths, too. No file lies there.
  const hasComputer = useAtomValue(environmentCatalog.catalogValueAtom, ({ entries }) =>
    entries.has(environmentId)
  )
  const files = useMemo(
    () => (hasComputer ? { environmentId, threadId, workspaceRoot } : null),
    [environmentId, hasComputer, threadId, workspaceRoot]
  )
  const openPage = ({ source: { name, reference } }: OpenedFile): boolean => {
    const isInCase = reference?.kind === "file" && reference.relativePath !== undefined
    if (!isInCase || thread?.worktreePath) return false
    navigation.navigate("ThreadFile", { environmentId, threadId, fullPath: reference.path, name })
    return true
  }
  return (
    <MarkdownFilesContext value={files}>
      <FileOpener openPage={openPage}>{children}</FileOpener>
    </MarkdownFilesContext>
  )
}
