import type { ShowAlert } from "../../platform/screen/alerts"
import { diskFilesIn } from "../../platform/storage/files/diskFiles.testing"
import { officeWithMemory } from "./office.testing"

// Both lie in the folder that the process was started with.
const folder = process.argv[2]!
export const files = diskFilesIn(folder)
export const office = officeWithMemory(`${folder}/office`)
export const { connectionAtomRuntime } = office

/** Only of answers that may not have arrived may the user be told. */
export const showAlert: ShowAlert = (title) => {
  if (!["提交失败", "没有收到电脑的确认"].includes(title)) throw new Error(`The user is told: ${title}`)
}
