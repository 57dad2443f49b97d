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
import { keepPages } from "../../pages/keptPages"
import { photographPages } from "../../pages/photographPages"
import { CONTRACT_DRAFT, contractPages } from "../service/contractPages"

export type ContractSource = "camera" | "library" | "file" | "case"

type Capabilities = ServerConfig["environment"]["capabilities"] | null

const PICTURES = ["png", "jpg", "jpeg", "webp", "heic"]
const DOCUMENTS = ["pdf", "docx", "doc"]

/** How many photographed pages a contract may have. */
const MOST_PAGES = 60

const roomFor = (capabilities: Capabilities, acceptedExtensions: ReadonlyArray<string>) => ({
  ...attachmentRoom(capabilities, contractPages().length),
  // The limit of attachments is for messages. A contract may have more pages.
  maxCount: MOST_PAGES,
  acceptedExtensions
})

/** Adds what was chosen to the pages of the contract. False if some of it could not be added. */
const take = async ({ attachments, error }: PickedAttachments): Promise<boolean> => {
  if (error !== null) showTopToast(error, 3000)
  await keepPages(CONTRACT_DRAFT, attachments)
  return error === null
}

const photograph = async (capabilities: Capabilities): Promise<boolean> => {
  const { isWhole } = await photographPages({
    draftKey: CONTRACT_DRAFT,
    earlier: contractPages().length,
    most: MOST_PAGES,
    photograph: () =>
      pickComposerMedia("camera", roomFor(capabilities, PICTURES), photographedField(CONTRACT_DRAFT))
  })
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
