import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ProjectReadFileResult } from "@quarnix/contracts/workspace/projectFiles"
import { useIsFocused } from "@react-navigation/native"
import * as Predicate from "effect/Predicate"
import { latestAnswer, useKnown } from "../../connection/cachedQuery"
import { useReachability } from "../../connection/computers/reachability"
import { useProjects } from "../../connection/environmentProjects"
import { type AsOf, useAsOf } from "../asOf"
import { whyUnread } from "../cache/caseFileErrors"
import { isOfAnotherCase } from "../caseOfAnswer"
import { caseTextAtom } from "../papers/caseTextAtom"
import { isBase64CaseFileText, isUndecoded } from "./isBase64CaseFileText"

/** An open pleading is read again this often, because an agent may be changing it. */
const READ_AGAIN_MS = 300_000

export interface CaseText {
  readonly text: ProjectReadFileResult | null
  /** Size of the whole file. Undefined if only a part of the file is known. */
  readonly byteLength: number | undefined
  /** True if the file has the name of a text, but holds none that can be read. */
  readonly isBinary: boolean
  /** How old the text is. Null if the computer has just sent it. */
  readonly asOf: AsOf | null
  readonly isWaiting: boolean
  /** Why there is nothing to read, where its computer has said so. */
  readonly failure: string | null
  /**
   * Asks the computer for the text as it is now. Null if it does not say that soon. An answer that has just come counts if it was
   * asked for after the given moment: on a slow network, it may have been long on its way.
   */
  readonly readAgain: (after?: number) => Promise<string | null>
}

/** The text of a file, read again while the screen is open. Null for a file that is no text. */
export const useCaseText = (
  file: { readonly environmentId: EnvironmentId; readonly cwd: string; readonly fullPath: string },
  isText: boolean
): CaseText | null => {
  const { cwd, environmentId, fullPath } = file
  const cell = caseTextAtom({ environmentId, input: { cwd, relativePath: fullPath } })
  const [known] = useKnown(isText ? [cell] : [], useIsFocused(), READ_AGAIN_MS)
  const asOf = useAsOf(environmentId, known)
  const isAway = useReachability(environmentId) === "away"
  const cases = useProjects().filter((project) => project.environmentId === environmentId)
  if (known === undefined) return null
  const isWrong = known.answer !== null && isOfAnotherCase(fullPath, known.answer.relativePath, cases)
  const text = isWrong ? null : known.answer
  return {
    text,
    byteLength: text === null || text.truncated ? undefined : text.byteLength,
    isBinary:
      text === null
        ? Predicate.hasProperty(known.error, "failure") && known.error.failure === "binary_file"
        : isBase64CaseFileText(text) || isUndecoded(text),
    asOf: text === null ? null : asOf,
    isWaiting: text === null && !isWrong && known.error === null && !isAway,
    failure: known.error === null ? null : whyUnread(known.error),
    readAgain: async (after) => {
      const answered = latestAnswer(cell, after)
      // Nobody waits for a computer that is known to be away.
      return isAway ? null : ((await answered)?.contents ?? null)
    }
  }
}
