import * as Effect from "effect/Effect"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import type { IssuedSecret } from "./access.ts"
import type { Computer } from "./computer.ts"

/** What the console shows of a computer, and does to it. */
export const consoleComputer = (computer: Computer, origin: string): ConsoleComputer => {
  const { access, connections, environmentId, faults } = computer
  let offered: IssuedSecret = access.issuePairing()

  const isOpen = () => access.pairingLinks().some(({ id }) => id === offered.id)

  return {
    environmentId,
    origin,
    state: Effect.sync(() => ({
      label: computer.label,
      awake: computer.awake,
      pairingLink: isOpen() ? `${origin}/pair#token=${offered.secret}` : null,
      phones: connections.all.map(({ key, session, connectedAt }) => ({
        id: key.slice(0, 8),
        label: session.client.label ?? "未命名设备",
        connectedAt
      })),
      capabilities: Object.keys(computer.kind.capabilities)
    })),
    renewPairingLink: Effect.sync(() => {
      access.revokePairing(offered.id)
      offered = access.issuePairing()
    }),
    rename: (label) => Effect.sync(() => computer.rename(label)),
    setAwake: (awake) =>
      Effect.suspend(() => {
        computer.awake = awake
        return awake ? Effect.void : connections.drop(() => true)
      }),
    faults,
    dropSockets: connections.drop(() => true),
    expireTokens: Effect.sync(() => access.expireTokens()),
    sendUndecodableRecord: computer.streams.sendNonsense
  }
}
