import type { ServerLifecycleStreamReadyEvent } from "@quarnix/contracts/server/serverLifecycle"
import { ServerSelfUpdateError } from "@quarnix/contracts/server/updates"
import { RpcClientError } from "effect/rpc/RpcClientError"
import * as Socket from "effect/socket/Socket"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"

/** How a call ends whose server restarts under it. */
export const lostSocket = new RpcClientError({ reason: new Socket.SocketCloseError({ code: 1006 }) })

export const refused = new ServerSelfUpdateError({ reason: "no space" })

/** What a server says once it runs. */
export const ready = (serverVersion: string, updateOutcome?: object): ServerLifecycleStreamReadyEvent => ({
  version: 1,
  sequence: 0,
  type: "ready",
  payload: {
    at: "2026-01-01T00:00:00.000Z",
    environment: { ...serverConfigFixture().environment, serverVersion },
    ...(updateOutcome && { updateOutcome: updateOutcome as never })
  }
})
