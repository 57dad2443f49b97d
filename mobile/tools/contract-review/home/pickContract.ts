import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { photographedField } from "../../../outbox/attachments/awaitedPhotograph"
import {
  attachmentRoom,
  pickComposerFiles,
  pickComposerMedia,
  type PickedAttachments
} from "../../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../../outbox/attachments/unusedAttachments"
import { showTopToast } from "../../../theme/overlays/topToast"
import { photographPages } from "../../widgets/photographPages"
import {
  addContractPages,
  CONTRACT_DRAFT,
  contractPages,
  forgetContractPages
} from "../service/contractPages"

export type ContractSource = "camera" | "library" | "file" | "case"

type Capabilities = ServerConfig["environment"]["capabilities"] | null

const PICTURES = ["png", "jpg", "jpeg", "webp", "heic"]
const DOCUMENTS = ["pdf", "docx", "doc"]

/** So many photographs of its pages are one contract. */
const MOST_PAGES = 60

const roomFor = (capabilities: Capabilities, acceptedExtensions: ReadonlyArray<string>) => ({
  ...attachmentRoom(capabilities, contractPages().length),
  // The limit of attachments is for messages. A contract may have more pages.
  maxCount: MOST_PAGES,
  acceptedExtensions
})

/** Whether all that was chosen is among the pages now. */
const take = ({ attachments, error }: PickedAttachments): boolean => {
  if (error !== null) showTopToast(error, 3000)
  addContractPages(attachments)
  return error === null
}

const photograph = async (capabilities: Capabilities): Promise<boolean> => {
  let isWhole = true
  const areWanted = await photographPages(MOST_PAGES, async () => {
    const picked = await pickComposerMedia(
      "camera",
      roomFor(capabilities, PICTURES),
      photographedField(CONTRACT_DRAFT)
    )
    isWhole = take(picked) && isWhole
    return picked.attachments.length === 0 ? null : contractPages().length
  })
  if (!areWanted) forgetContractPages({ areTaken: false })
  return isWhole
}

/**
 * Adds what the lawyer photographs or chooses to the pages of the contract. False where some of it could not be added:
 * the review then does not start by itself.
 */
export const pickContract = async (
  kind: Exclude<ContractSource, "case">,
  capabilities: Capabilities
): Promise<boolean> => {
  if (kind === "camera") return photograph(capabilities)
  if (kind === "library")
    return take(
      await pickComposerMedia("library", roomFor(capabilities, PICTURES), photographedField(CONTRACT_DRAFT))
    )
  const picked = await pickComposerFiles(roomFor(capabilities, DOCUMENTS))
  if (picked.attachments.length <= 1) return take(picked)
  scheduleUnusedComposerAttachmentCleanup(picked.attachments)
  showTopToast("一次只能审一份合同")
  return false
}
