import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import {
  attachmentRoom,
  pickComposerFiles,
  pickComposerMedia,
  type PickedAttachments
} from "../../../outbox/attachments/pickAttachments"
import { scheduleUnusedComposerAttachmentCleanup } from "../../../outbox/attachments/unusedAttachments"
import { showTopToast } from "../../../theme/overlays/topToast"
import { askMorePages } from "../../widgets/askMorePages"
import { addContractPages, contractPages, forgetContractPages } from "../service/contractPages"

export type ContractSource = "camera" | "library" | "file" | "case"

type Capabilities = ServerConfig["environment"]["capabilities"] | null

const PICTURES = ["png", "jpg", "jpeg", "webp", "heic"]
const DOCUMENTS = ["pdf", "docx", "doc"]

const roomFor = (capabilities: Capabilities, acceptedExtensions: ReadonlyArray<string>) => ({
  ...attachmentRoom(capabilities, contractPages().length),
  acceptedExtensions
})

const told = ({ attachments, error }: PickedAttachments) => {
  if (error !== null) showTopToast(error, 3000)
  return attachments
}

const photograph = async (capabilities: Capabilities): Promise<void> => {
  for (;;) {
    const pages = told(await pickComposerMedia("camera", roomFor(capabilities, PICTURES)))
    if (pages.length === 0) return
    addContractPages(pages)
    const taken = contractPages().length
    const answer = await askMorePages(taken, taken < PROVIDER_SEND_TURN_MAX_ATTACHMENTS)
    if (answer === "none") forgetContractPages({ areTaken: false })
    if (answer !== "more") return
  }
}

/** Puts what the lawyer photographs or chooses among the pages of the contract. */
export const pickContract = async (
  kind: Exclude<ContractSource, "case">,
  capabilities: Capabilities
): Promise<void> => {
  if (kind === "camera") return photograph(capabilities)
  if (kind === "library") {
    return addContractPages(told(await pickComposerMedia("library", roomFor(capabilities, PICTURES))))
  }
  const files = told(await pickComposerFiles(roomFor(capabilities, DOCUMENTS)))
  if (files.length <= 1) return addContractPages(files)
  scheduleUnusedComposerAttachmentCleanup(files)
  showTopToast("一次只能审一份合同")
}
