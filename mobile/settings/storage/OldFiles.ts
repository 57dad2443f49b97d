import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import { useEffect } from "react"
import { sweepLocalCopies } from "../../markdown/media/localCopy"
import { sweepOffered } from "../../platform/storage/files/offeredFiles"

const sweep = (): void => {
  for (const each of [sweepOffered(), sweepLocalCopies()]) {
    each.catch((error: unknown) =>
      console.warn("[storage] could not remove old files", safeErrorLogAttributes(error))
    )
  }
}

/** Whoever shares one document, and never again, does not keep it for ever. */
export default function OldFiles() {
  useEffect(sweep, [])
  return null
}
