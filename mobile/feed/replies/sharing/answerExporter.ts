import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEnvironmentPresentation } from "../../../connection/computers/environments"
import { useEnvironmentServerConfig } from "../../../connection/environmentServers"
import { veskoraDocumentExportRpc } from "../../../markdown/export/documentExportRpc"
import {
  type DocumentExport,
  exportComputerDocument,
  type ExportedDocument
} from "../../../markdown/export/exportComputerDocument"

/** Makes documents of answers. */
export interface AnswerExporter {
  /** None while it cannot be reached. */
  readonly formats: ReadonlyArray<string>
  /** What to say then. */
  readonly unavailable: string
  readonly run: (document: Omit<DocumentExport, "client">) => Promise<ExportedDocument>
}

const NO_FORMATS: ReadonlyArray<string> = []

/** The computer of a conversation. */
export const useComputerExporter = (environmentId: EnvironmentId): AnswerExporter => {
  const { presentation } = useEnvironmentPresentation(environmentId)
  const capabilities = useEnvironmentServerConfig(environmentId)?.environment.capabilities
  return {
    formats:
      presentation?.connection.phase === "connected"
        ? (capabilities?.veskoraMessageExport?.formats ?? NO_FORMATS)
        : NO_FORMATS,
    unavailable: "电脑在线、且电脑端为最新版时可导出 Word / PDF",
    run: (document) =>
      exportComputerDocument({ ...document, client: veskoraDocumentExportRpc(environmentId) })
  }
}
