import { VeskoraCaseActionItems } from "@quarnix/contracts/product/caseMethods"
import * as Schema from "effect/Schema"

/** What waits in a case, of a value that nobody has checked. Throws where a known kind of action is not what it should be. */
export const narrowCaseActions: (value: unknown) => VeskoraCaseActionItems =
  Schema.decodeUnknownSync(VeskoraCaseActionItems)
