import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { use } from "react"
import { useEnvironmentPresentation } from "../../../connection/computers/environments"
import { useEnvironmentServerConfig } from "../../../connection/environmentServers"
import { veskoraDocumentExportRpc } from "../../../markdown/export/documentExportRpc"
import {
  type DocumentExport,
  exportComputerDocument,
  type ExportedDocument
} from "../../../markdown/export/exportComputerDocument"
import { filesAt, MarkdownFilesContext } from "../../../markdown/media/markdownFiles"

/** Makes documents of answers. */
export interface AnswerExporter {
  /** Empty while the computer cannot be reached. */
  readonly formats: ReadonlyArray<string>
  /** What the user reads while there are no formats. */
  readonly unavailable: string
  /** The folder whose pictures the document can contain, if any, for an answer of this time. */
  readonly folderAt: (writtenAt: string) => string | null
  readonly run: (document: Omit<DocumentExport, "client">) => Promise<ExportedDocument>
}

const NO_FORMATS: ReadonlyArray<string> = []

/** Has the computer of a conversation make the documents. */
export const useComputerExporter = (environmentId: EnvironmentId): AnswerExporter => {
  const { presentation } = useEnvironmentPresentation(environmentId)
  const files = use(MarkdownFilesContext)
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  return {
    formats:
      presentation?.connection.phase === "connected"
        ? (capabilities?.veskoraMessageExport?.formats ?? NO_FORMATS)
        : NO_FORMATS,
    unavailable: "电脑在线、且电脑端为最新版时可导出 Word / PDF",
    folderAt: (writtenAt) => {
      const { orIn, workspaceRoot = null } = (files && filesAt(files, writtenAt)) ?? {}
      return orIn === undefined ? workspaceRoot : null
    },
    run: (document) =>
      exportComputerDocument({ ...document, client: veskoraDocumentExportRpc(environmentId) })
  }
}
