import type {
  BackgroundPolicySnapshot,
  ClientActivityLease,
  ClientActivityReportInput,
  HostPowerSnapshot
} from "@quarnix/contracts/environment/backgroundActivity"
import { RpcClientId } from "@quarnix/contracts/identifiers"
import { makeListeners } from "@quarnix/shared/listeners"
import * as DateTime from "effect/DateTime"
import type { OnChanged } from "../followChanges.ts"
import type { Connection } from "../socket/connections.ts"

const DEFAULT_LEASE_MS = 60_000

const scopeKey = (scope: ClientActivityLease["scopes"][number]): string =>
  [scope.type, ...Object.values(scope).filter((value) => value !== scope.type)].join(":")

/** What the clients of a computer look at, as far as they said so lately. */
export class ClientActivity {
  readonly #leases = new Map<Connection, ClientActivityLease>()
  readonly #numbers = new WeakMap<Connection, number>()
  readonly #changed = makeListeners()
  readonly onChanged: OnChanged = this.#changed.subscribe
  #connections = 0

  /** Replaces what the same connection said before. */
  report(connection: Connection, report: ClientActivityReportInput): void {
    const { environmentId: _id, ttlMs = DEFAULT_LEASE_MS, observedAt: _at, ...activity } = report
    const number = this.#numbers.get(connection) ?? this.#connections++
    this.#numbers.set(connection, number)
    const now = Date.now()
    this.#forgetLapsed()
    this.#leases.set(connection, {
      ...activity,
      sessionId: connection.session.id,
      rpcClientId: RpcClientId.make(number),
      updatedAt: DateTime.makeUnsafe(now),
      expiresAt: DateTime.makeUnsafe(now + Math.max(ttlMs, 0))
    })
    this.#changed.tell()
  }

  policy(): BackgroundPolicySnapshot {
    this.#forgetLapsed()
    const updatedAt = DateTime.makeUnsafe(Date.now())
    const leases = [...this.#leases.values()]
    const hostPower: HostPowerSnapshot = {
      source: "unknown",
      idle: "unknown",
      idleSeconds: null,
      locked: "unknown",
      suspended: false,
      onBattery: "false",
      lowPowerMode: "false",
      thermalState: "nominal",
      stale: false,
      updatedAt
    }
    return {
      hostPower,
      leases,
      activeForegroundLeaseCount: leases.filter(({ visible }) => visible).length,
      activeScopeKeys: [...new Set(leases.flatMap(({ scopes }) => scopes.map(scopeKey)))],
      shouldRunOpportunisticWork: true,
      updatedAt
    }
  }

  #forgetLapsed(): void {
    for (const [connection, { expiresAt }] of this.#leases) {
      if (DateTime.toEpochMillis(expiresAt) <= Date.now()) this.#leases.delete(connection)
    }
  }
}
