import { compareDateTimeStrings } from "@quarnix/client-runtime/state/threads/compareDateTimeStrings"
import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type { EarlierProject } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { createContext } from "react"

/** Where the files lie that a text names. */
export interface MarkdownFiles {
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  /** The folder that the agent works in. */
  readonly workspaceRoot: string | null
  /** Another folder in which the text's files may lie. Nobody knows in which of both it was written. */
  readonly orIn?: string
  /** Where the agent worked before the conversation was put into its case. */
  readonly earlier?: EarlierProject & { readonly workspaceRoot: string | null }
  /** The reply that the text belongs to. */
  readonly mentionedIn?: string
}

/**
 * The files that a text of this time can name. In the present case of its conversation, a file of the same name may be another
 * one than before.
 */
export const filesAt = (files: MarkdownFiles, writtenAt: string): MarkdownFiles => {
  const { earlier } = files
  if (earlier === undefined || compareDateTimeStrings(writtenAt, earlier.movedBy) > 0) return files
  const { workspaceRoot } = earlier
  const isFromBefore = compareDateTimeStrings(writtenAt, earlier.until) <= 0
  return isFromBefore || workspaceRoot === null
    ? { ...files, workspaceRoot }
    : { ...files, orIn: workspaceRoot }
}

/** Null where links in a text can only lead to web pages, and not to files. */
export const MarkdownFilesContext = createContext<MarkdownFiles | null>(null)
