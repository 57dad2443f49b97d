import {
  PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
  PROVIDER_SEND_TURN_MAX_FILE_BYTES
} from "@quarnix/contracts/orchestration/sendTurnLimits"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import type { ComputerFeature } from "../computerFeature.ts"
import { throwing } from "../refusal.ts"
import { createAssetUrl, isAssetAccessError } from "./assets.ts"
import { attachmentMethods, CANNOT_READ, READS_SLOWLY } from "./attachmentMethods.ts"
import { ACCEPTED_EXTENSIONS } from "./attachments.ts"
import { caseFileMethods, CHANGES_WHILE_READ, WRONG_CASE } from "./caseFileMethods.ts"
import { CHUNK_BYTES } from "./fileChunk.ts"
import { fileRoutes } from "./fileRoutes.ts"
import { seedCaseFiles } from "./seedCaseFiles.ts"
import { SignedAddresses } from "./signedAddresses.ts"

/** A paper that its lawyer and the agent go on changing. */
const SETTLEMENT = "民间借贷-周砚秋/和解协议.md"

/** The cases' files, and those that clients send along with their messages. */
export const files: ComputerFeature = {
  capabilities: {
    attachmentUploads: true,
    fileAttachments: { maxUploadBytes: PROVIDER_SEND_TURN_MAX_FILE_BYTES },
    veskoraAttachmentTransfer: {
      version: 1,
      chunkBytes: CHUNK_BYTES,
      maxUploadBytes: PROVIDER_SEND_TURN_MAX_FILE_BYTES,
      maxAttachmentsPerMessage: PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
      acceptedExtensions: ACCEPTED_EXTENSIONS
    },
    veskoraCaseFileTransfer: {
      version: 1,
      chunkBytes: CHUNK_BYTES,
      maxFileBytes: PROVIDER_SEND_TURN_MAX_FILE_BYTES
    }
  },
  start: (computer) => {
    const addresses = new SignedAddresses()
    const settlement = path.join(computer.caseFolders.root, SETTLEMENT)
    return {
      methods: [
        {
          reads: {
            [WS_METHODS.assetsCreateUrl]: ({ resource }) =>
              throwing(() => createAssetUrl(computer, addresses, resource), isAssetAccessError)
          }
        },
        ...caseFileMethods(computer),
        ...attachmentMethods(computer, addresses)
      ],
      switches: {
        [READS_SLOWLY]: "收到的附件要读一会儿",
        [CANNOT_READ]: "收到的附件都打不开",
        [CHANGES_WHILE_READ]: "案卷文件读到一半就变了",
        [WRONG_CASE]: "要看一个案件，却给出另一个的文件"
      },
      texts: {
        settlement: {
          label: "周砚秋案的和解协议（空着就没有这份文件）",
          read: () => (existsSync(settlement) ? readFileSync(settlement, "utf8") : ""),
          write: (text) =>
            text === "" ? rmSync(settlement, { force: true }) : writeFileSync(settlement, text)
        }
      },
      routes: fileRoutes(computer, addresses),
      seed: (cases, now) => seedCaseFiles(computer.caseFolders, cases, now)
    }
  }
}
