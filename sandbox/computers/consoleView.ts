import * as Effect from "effect/Effect"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import type { IssuedSecret } from "./access.ts"
import type { Computer } from "./computer.ts"

/** Tells the console's own link from those that clients asked for. */
const OFFERED = "控制台"

/** What the console shows of a computer, and does to it. */
export const consoleComputer = (computer: Computer, origin: string): ConsoleComputer => {
  const { access, connections, environmentId, faults } = computer
  // Nobody can know the secrets of those that were offered before the restart.
  for (const { id, label } of access.pairingLinks()) if (label === OFFERED) access.revokePairing(id)
  let offered: IssuedSecret = access.issuePairing(OFFERED)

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
      offered = access.issuePairing(OFFERED)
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
