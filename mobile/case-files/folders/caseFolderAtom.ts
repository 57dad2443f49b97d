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
import { defineStoredAnswer } from "../../connection/storedAnswer"
import { isConnectionFailure } from "../cache/caseFileErrors"

const stored = defineStoredAnswer({
  answer: FilesystemBrowseResult,
  kind: "case-folder",
  schemaVersion: 1,
  madeAt: () => undefined
})

const cacheKey = ({ cwd, partialPath }: FilesystemBrowseInput) => JSON.stringify([cwd, partialPath])

/** What lies in a folder of a case. One that was looked at once can be walked through without its computer. */
export const caseFolderAtom = createCachedQuery({
  method: WS_METHODS.filesystemBrowse,
  stored,
  isOffered: () => true,
  cacheKey
})

const browse = computerMethod(WS_METHODS.filesystemBrowse)

/** The same, asked once and for no screen. Null for what is no folder, or cannot be listed. */
export const listCaseFolder = async (
  environmentId: EnvironmentId,
  input: FilesystemBrowseInput
): Promise<FilesystemBrowseResult | null> => {
  try {
    return await browse(environmentId, input)
  } catch (error) {
    if (!isConnectionFailure(error)) return null
    const known = await executeAtomQuery(appAtomRegistry, stored.storedAtom(environmentId, cacheKey(input)), {
      reportFailure: false
    })
    return AsyncResult.isSuccess(known) && Option.isSome(known.value) ? known.value.value.snapshot : null
  }
}
