import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { PreparedConnection } from "./preparedConnection.ts"
import { BearerConnectionTarget } from "./targets.ts"

/** A computer at an address of its own, with a bearer token. */
export const preparedConnectionFixture = (
  parts: Partial<Omit<PreparedConnection, "target">> = {}
): PreparedConnection => {
  const environmentId = EnvironmentId.make("office")
  const label = "办公室电脑"
  return {
    environmentId,
    label,
    httpBaseUrl: "http://office.test:3773/",
    socketUrl: "ws://office.test:3773/ws?wsTicket=t",
    httpAuthorization: { _tag: "Bearer", token: "b-1" },
    target: BearerConnectionTarget.make({ environmentId, label, connectionId: "bearer:office" }),
    ...parts
  }
}
