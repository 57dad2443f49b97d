import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { type ReactNode, useMemo } from "react"
import { useProject } from "../../connection/environmentProjects"
import { useThreadShell } from "../../connection/environmentThreadShells"
import { MarkdownFilesContext } from "./markdownFiles"
import { FileOpener } from "./opening/FileOpener"

interface MarkdownFilesProviderProps {
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  readonly children: ReactNode
}

/** The texts inside name files of this conversation's case, which can be opened. */
export function MarkdownFilesProvider({ children, environmentId, threadId }: MarkdownFilesProviderProps) {
  const thread = useThreadShell({ environmentId, threadId })
  const project = useProject(thread === null ? null : { environmentId, projectId: thread.projectId })
  const workspaceRoot = thread?.worktreePath ?? project?.workspaceRoot ?? null
  const files = useMemo(
    () => ({ environmentId, threadId, workspaceRoot }),
    [environmentId, threadId, workspaceRoot]
  )
  return (
    <MarkdownFilesContext value={files}>
      <FileOpener>{children}</FileOpener>
    </MarkdownFilesContext>
  )
}
