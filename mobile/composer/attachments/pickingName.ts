import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { underWayAtom } from "../../connection/underWay"

/** Names the choosing and reading of files for a draft. While it is under way, the draft can't be sent. */
export const pickingName = (draftKey: string): string => `pick-attachments:${draftKey}`

/** Whether files are being read that were chosen for this draft. It may still be empty then. */
export const isPickingFor = (draftKey: string): boolean =>
  appAtomRegistry.get(underWayAtom).has(pickingName(draftKey))
