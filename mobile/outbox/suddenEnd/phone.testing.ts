import type { ShowAlert } from "../../platform/screen/alertQueue"
import { diskFilesIn } from "../../platform/storage/files/diskFiles.testing"
import { officeWithMemory } from "./office.testing"

// The phone's files and the computer's are in the folder that the process was started with.
const folder = process.argv[2]!
export const files = diskFilesIn(folder)
export const office = officeWithMemory(`${folder}/office`)
export const { connectionAtomRuntime } = office

/**
 * Alerts that are expected: some answers never arrive, and refused messages may come back to a field that has attachments of its
 * own.
 */
const MAY_BE_TOLD = ["提交失败", "没有收到电脑的确认", "附件数量过多"]

export const showAlert: ShowAlert = (title) => {
  if (!MAY_BE_TOLD.includes(title)) throw new Error(`The user is told: ${title}`)
}
