import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { acrossBreaks } from "../../../connection/computers/acrossBreaks"
import { serverEnvironment } from "../../../connection/environmentServers"
import { type DraftComposerAttachment, withUpload } from "../../../outbox/attachments/draftAttachment"
import { uploadRoadTo } from "../../../outbox/attachments/uploadRoads"
import { composerDrafts } from "../../../outbox/drafts/composerDrafts"
import { withAttachmentChanged } from "../../../outbox/drafts/draftChanges"
import { keptPages, useKeptPages } from "../../pages/keptPages"

// The pages of a contract are kept until the computer has said that their review began.

export const CONTRACT_DRAFT = "contract-review"

export const contractPages = (): ReadonlyArray<DraftComposerAttachment> => keptPages(CONTRACT_DRAFT)

export const useContractPages = (): ReadonlyArray<DraftComposerAttachment> => useKeptPages(CONTRACT_DRAFT)

const capabilitiesOf = (environmentId: EnvironmentId) =>
  appAtomRegistry.get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities

/** Whether the computer accepts contracts from the phone. With an older program it only reviews files of its own. */
export const takesContracts = (environmentId: EnvironmentId): boolean =>
  capabilitiesOf(environmentId)?.veskoraAttachmentTransfer !== undefined

interface Sending {
  readonly environmentId: EnvironmentId
  readonly signal: AbortSignal
  /** `index` pages have arrived, and `fraction` of the next one. */
  readonly onProgress: (index: number, fraction: number) => void
}

/**
 * Uploads the pages one after the other, and returns their ids on the computer. Pages that it already has are not sent again.
 * While it is away, the upload waits.
 */
export const sendContractPages = async ({
  environmentId,
  onProgress,
  signal
}: Sending): Promise<ReadonlyArray<string>> => {
  const road = uploadRoadTo(environmentId, capabilitiesOf(environmentId) ?? {})
  const isThere = async (id: string) => ["ready", "processing"].includes((await road.find(id)).status)
  const ids: Array<string> = []
  for (const [index, page] of contractPages().entries()) {
    onProgress(index, 0)
    const { uploadedAttachmentId: sent, uploadEnvironmentId } = page
    const bring = async (): Promise<string> => {
      if (sent !== undefined && uploadEnvironmentId === environmentId && (await isThere(sent))) return sent
      const { id } = await road.send(page, signal, (fraction) => onProgress(index, fraction))
      composerDrafts.change((drafts) =>
        withAttachmentChanged(drafts, CONTRACT_DRAFT, page.id, (own) =>
          withUpload(own, { uploadedAttachmentId: id, uploadEnvironmentId: environmentId })
        )
      )
      return id
    }
    ids.push(await acrossBreaks(environmentId, signal, bring))
  }
  return ids
}
