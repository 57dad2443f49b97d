import { VeskoraCaseActionItems } from "@quarnix/contracts/product/caseMethods"
import * as Schema from "effect/Schema"

/** Reads a case's actions from a value that nobody has checked. Throws if an action of a known kind is not what it should be. */
export const narrowCaseActions: (value: unknown) => VeskoraCaseActionItems =
  Schema.decodeUnknownSync(VeskoraCaseActionItems)
