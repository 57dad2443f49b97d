import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { listCachedCaseFiles, type LocalCaseFile } from "../cache/caseFileCache"
import { type CaseFileRef, paperPlace } from "../cache/caseFilePlace"
import { caseTextAtom } from "./caseTextAtom"
import { isReadAsText, type KeptForm, type Paper } from "./paper"
import { paperOfEntries } from "./papersOnPhone"
import { textVersion } from "./textVersion"

/** The newest text that has come, which may not be stored yet. Null for other files, and while there is nothing to read. */
const formOfText = async ({ cwd, environmentId, relativePath }: CaseFileRef): Promise<KeptForm | null> => {
  if (cwd === undefined || !isReadAsText(relativePath)) return null
  const { answer, fetchedAt } = appAtomRegistry.get(
    caseTextAtom({ environmentId, input: { cwd, relativePath } })
  )
  return answer === null || fetchedAt === null
    ? null
    : { savedAt: fetchedAt, bytes: answer.byteLength, textVersion: await textVersion(answer.contents) }
}

/** The record of the paper that is open. */
export const paperInHand = async (file: CaseFileRef): Promise<Paper> => {
  const place = paperPlace(file)
  const entries = await listCachedCaseFiles(file.environmentId, (entry) => paperPlace(entry) === place)
  const text = await formOfText(file)
  return paperOfEntries({ path: file.relativePath, folder: file.cwd }, entries, text)
}

/** The phone's copy of a file, as it last came from the computer. Null if it never came, or was deleted. */
export const keptFile = async (file: CaseFileRef): Promise<LocalCaseFile | null> =>
  (await paperInHand(file)).forms[file.exportFormat ?? "file"]?.file ?? null
