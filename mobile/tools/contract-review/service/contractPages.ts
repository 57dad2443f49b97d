import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { serverEnvironment } from "../../../connection/environmentServers"
import { type DraftComposerAttachment, withUpload } from "../../../outbox/attachments/draftAttachment"
import { uploadRoadTo } from "../../../outbox/attachments/uploadRoads"
import { composerDrafts } from "../../../outbox/drafts/composerDrafts"
import { withAttachmentChanged } from "../../../outbox/drafts/draftChanges"
import { UserFacingError } from "../../../theme/text/errorTexts"
import { keptPages, useKeptPages } from "../../pages/keptPages"

// The pages of a contract are kept until the computer has said that their review began.

export const CONTRACT_DRAFT = "contract-review"

export const contractPages = (): ReadonlyArray<DraftComposerAttachment> => keptPages(CONTRACT_DRAFT)

export const useContractPages = (): ReadonlyArray<DraftComposerAttachment> => useKeptPages(CONTRACT_DRAFT)

interface Sending {
  readonly environmentId: EnvironmentId
  readonly signal: AbortSignal
  /** How many pages are there, and how much of the next. */
  readonly onProgress: (index: number, fraction: number) => void
}

/** Brings the pages to the computer, one after the other, and gives their names there. Those that it has stay there. */
export const sendContractPages = async ({
  environmentId,
  onProgress,
  signal
}: Sending): Promise<ReadonlyArray<string>> => {
  const config = appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))
  if (config?.environment.capabilities.veskoraAttachmentTransfer === undefined) {
    throw new UserFacingError("这台电脑还不能接收文件，请先把电脑上的梧岚更新到最新版。")
  }
  const road = uploadRoadTo(environmentId, config.environment.capabilities)
  const isThere = async (id: string) => ["ready", "processing"].includes((await road.find(id)).status)
  const ids: Array<string> = []
  for (const [index, page] of contractPages().entries()) {
    onProgress(index, 0)
    const { uploadedAttachmentId: sent, uploadEnvironmentId } = page
    if (sent !== undefined && uploadEnvironmentId === environmentId && (await isThere(sent))) {
      ids.push(sent)
      continue
    }
    const { id } = await road.send(page, signal, (fraction) => onProgress(index, fraction))
    ids.push(id)
    composerDrafts.change((drafts) =>
      withAttachmentChanged(drafts, CONTRACT_DRAFT, page.id, (own) =>
        withUpload(own, { uploadedAttachmentId: id, uploadEnvironmentId: environmentId })
      )
    )
  }
  return ids
}
