import type { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { createContext } from "react"

/** Where the files lie that a text names. */
export interface MarkdownFiles {
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  /** The folder that the agent works in. */
  readonly workspaceRoot: string | null
  /** The reply that the text belongs to. */
  readonly mentionedIn?: string
}

/** Null where a text can only name pages. */
export const MarkdownFilesContext = createContext<MarkdownFiles | null>(null)
