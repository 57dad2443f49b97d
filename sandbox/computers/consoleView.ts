import { EnvironmentHttpApi } from "@quarnix/contracts/environment/environmentHttp"
import * as Effect from "effect/Effect"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import type { ConsolePart } from "../console/consoleServer.ts"
import { stemOf } from "../http/service.ts"
import type { IssuedSecret } from "./access.ts"
import type { Computer } from "./computer.ts"
import type { StartedFeature } from "./computerFeature.ts"
import { FAST, SLOW } from "./wrongClock.ts"

/** Tells the console's own link from those that clients asked for. */
const OFFERED = "控制台"

const ROUTES = Object.values(EnvironmentHttpApi.groups)
  .flatMap(({ endpoints }) => Object.values(endpoints))
  .map(stemOf)

/** What the console shows of a computer, and does to it. */
export const consoleComputer = (
  computer: Computer,
  features: ReadonlyArray<StartedFeature>,
  origin: string
): ConsoleComputer => {
  const { access, connections, environmentId, faults } = computer
  // Links from before a restart are revoked: only their fingerprints are stored, so the console can't show them again.
  for (const { id, label } of access.pairingLinks()) if (label === OFFERED) access.revokePairing(id)
  let offered: IssuedSecret = access.issuePairing(OFFERED)

  const isOpen = () => access.pairingLinks().some(({ id }) => id === offered.id)

  const dropSockets = connections.drop(() => true)
  const parts: ReadonlyArray<ConsolePart> = [
    {
      buttons: {
        "drop-sockets": { label: "立即断线", press: dropSockets },
        "expire-tokens": { label: "让令牌过期", press: Effect.sync(() => access.expireTokens()) }
      },
      switches: {
        "silent-sockets": "接受连接，但一言不发",
        [SLOW]: "时钟慢十分钟",
        [FAST]: "时钟快十分钟"
      }
    },
    ...features
  ]
  const methods = features.flatMap((feature) => feature.methods ?? [])
  const calls = [
    ...methods.flatMap(({ changes, reads }) => Object.keys({ ...reads, ...changes })),
    ...ROUTES,
    ...features.flatMap(({ routes = [] }) => routes.map(stemOf))
  ]

  return {
    environmentId,
    origin,
    relayDesk: computer.relayDesk,
    state: Effect.sync(() => ({
      label: computer.label,
      awake: computer.awake,
      pairingLink: isOpen() ? `${origin}/pair#token=${offered.secret}` : null,
      phones: connections.all.map(({ key, session, connectedAt }) => ({
        id: key.slice(0, 8),
        label: session.client.label ?? "未命名设备",
        connectedAt
      })),
      capabilities: Object.keys(computer.capabilities),
      opened: parts.flatMap(({ opened }) => opened?.() ?? []),
      calls
    })),
    renewPairingLink: Effect.sync(() => {
      access.revokePairing(offered.id)
      offered = access.issuePairing(OFFERED)
    }),
    rename: (label) => Effect.sync(() => computer.rename(label)),
    setAwake: (awake) =>
      Effect.suspend(() => {
        computer.awake = awake
        return awake ? Effect.void : dropSockets
      }),
    faults,
    buttons: Object.assign({}, ...parts.map(({ buttons }) => buttons)),
    switches: Object.assign({}, ...parts.map(({ switches }) => switches)),
    texts: Object.assign({}, ...parts.map(({ texts }) => texts))
  }
}
