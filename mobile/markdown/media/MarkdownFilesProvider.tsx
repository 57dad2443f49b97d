import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useNavigation } from "@react-navigation/native"
import { type ReactNode, use, useMemo } from "react"
import { environmentCatalog } from "../../connection/environmentCatalog"
import { useProject } from "../../connection/environmentProjects"
import { useEarlierProject } from "../../connection/environmentShells"
import { useThreadShell } from "../../connection/environmentThreadShells"
import { filesAt, type MarkdownFiles, MarkdownFilesContext } from "./markdownFiles"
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
  const left = useEarlierProject({ environmentId, threadId })
  const earlierRoot =
    useProject(left ? { environmentId, projectId: left.projectId } : null)?.workspaceRoot ?? null
  // An answer that the phone got without a computer can name paths, too. No file lies there.
  const hasComputer = useAtomValue(environmentCatalog.catalogValueAtom, ({ entries }) =>
    entries.has(environmentId)
  )
  const files = useMemo((): MarkdownFiles | null => {
    const earlier = left && { ...left, workspaceRoot: earlierRoot }
    return hasComputer ? { environmentId, threadId, workspaceRoot, ...(earlier && { earlier }) } : null
  }, [earlierRoot, environmentId, hasComputer, left, threadId, workspaceRoot])
  const openPage = ({ source }: OpenedFile): boolean => {
    const { name, reference } = source
    const isInCase = reference?.kind === "file" && reference.relativePath !== undefined
    if (!isInCase || thread?.worktreePath) return false
    const isEarlier = "inFolder" in source && source.inFolder?.cwd !== workspaceRoot
    navigation.navigate("ThreadFile", {
      environmentId,
      threadId,
      ...(isEarlier && left && { projectId: left.projectId }),
      fullPath: reference.path,
      name
    })
    return true
  }
  return (
    <MarkdownFilesContext value={files}>
      <FileOpener openPage={openPage}>{children}</FileOpener>
    </MarkdownFilesContext>
  )
}

interface FilesAtProps {
  /** When the texts were written. */
  readonly time: string
  readonly children: ReactNode
}

/** Finds the files that texts of this time name, also after their conversation was put into a case. */
export function FilesAt({ children, time }: FilesAtProps) {
  const files = use(MarkdownFilesContext)
  const own = useMemo(() => files && filesAt(files, time), [files, time])
  return <MarkdownFilesContext value={own}>{children}</MarkdownFilesContext>
}
