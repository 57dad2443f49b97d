import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import {
  type FilesystemBrowseInput,
  FilesystemBrowseResult
} from "@quarnix/contracts/workspace/filesystemBrowse"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { createCachedQuery } from "../../connection/cachedQuery"
import { computerMethod } from "../../connection/computerMethod"
import { isConnectionFailure } from "../../connection/connectionFailure"
import { defineStoredAnswer } from "../../connection/storedAnswer"

const stored = defineStoredAnswer({
  answer: FilesystemBrowseResult,
  kind: "case-folder",
  schemaVersion: 1,
  madeAt: () => undefined
})

const cacheKey = ({ cwd, partialPath }: FilesystemBrowseInput) => JSON.stringify([cwd, partialPath])

/** The content of a folder of a case. A folder that was opened once can be opened again without its computer. */
export const caseFolderAtom = createCachedQuery({
  method: WS_METHODS.filesystemBrowse,
  stored,
  isOffered: () => true,
  cacheKey
})

const browse = computerMethod(WS_METHODS.filesystemBrowse)

/** The content of a folder. `savedAt` is null if the computer has just sent it. */
export interface ListedFolder {
  readonly entries: FilesystemBrowseResult["entries"]
  readonly savedAt: string | null
}

/** Asks once for the content of a folder, without a screen that follows it. Null if it is no folder, or cannot be listed. */
export const listCaseFolder = async (
  environmentId: EnvironmentId,
  input: FilesystemBrowseInput
): Promise<ListedFolder | null> => {
  try {
    const { entries } = await browse(environmentId, input)
    return { entries, savedAt: null }
  } catch (error) {
    if (!isConnectionFailure(error)) return null
    const known = await executeAtomQuery(appAtomRegistry, stored.storedAtom(environmentId, cacheKey(input)), {
      reportFailure: false
    })
    if (!AsyncResult.isSuccess(known) || Option.isNone(known.value)) return null
    const { fetchedAt, snapshot } = known.value.value
    return { entries: snapshot.entries, savedAt: fetchedAt }
  }
}
