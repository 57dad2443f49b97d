import {
  type AuthClientMetadata,
  type AuthClientSession,
  AuthEnvironmentScope,
  type AuthEnvironmentScopes,
  type AuthPairingLink,
  AuthStandardClientScopes
} from "@quarnix/contracts/environment/authorization"
import { AuthSessionId } from "@quarnix/contracts/identifiers"
import * as DateTime from "effect/DateTime"
import * as Schema from "effect/Schema"
import { randomUUID } from "node:crypto"
import { fingerprint, newToken } from "../account/secrets.ts"
import { atomically, type Store } from "../store.ts"

export const TOKEN_LIFE_MS = 90 * 86_400_000
const PAIRING_LIFE_MS = 24 * 3_600_000
/** A client connects right after it has fetched its ticket. */
const TICKET_LIFE_MS = 60_000

export interface ClientSession {
  readonly id: AuthSessionId
  readonly scopes: AuthEnvironmentScopes
  readonly client: AuthClientMetadata
  readonly issuedAt: number
  readonly expiresAt: number
  readonly lastConnectedAt: number | null
}

export interface IssuedSecret {
  readonly id: string
  readonly secret: string
  readonly expiresAt: number
}

type Row = Record<string, unknown>

const sessionOf = (row: Row): ClientSession => ({
  id: AuthSessionId.make(String(row["id"])),
  scopes: JSON.parse(String(row["scopes"])),
  client: JSON.parse(String(row["client"])),
  issuedAt: Number(row["issued_at"]),
  expiresAt: Number(row["expires_at"]),
  lastConnectedAt: row["last_connected_at"] === null ? null : Number(row["last_connected_at"])
})

const isScope = Schema.is(AuthEnvironmentScope)

/** The scopes that a text names, or null where one of them does not exist. */
export const readScopes = (text: string): AuthEnvironmentScopes | null => {
  const names = text.split(" ")
  return names.every(isScope) ? names : null
}

/** Who may use one computer. Secrets are shown once and kept only as fingerprints. */
export class Access {
  readonly #computer: string
  readonly #store: Store
  readonly #now: () => number
  /** Tickets live too briefly to outlast a restart. */
  readonly #tickets = new Map<string, { readonly sessionId: AuthSessionId; readonly expiresAt: number }>()

  constructor(store: Store, computer: string, now: () => number = Date.now) {
    this.#store = store
    this.#computer = computer
    this.#now = now
  }

  /** A credential that pairs one client, once. */
  issuePairing(label?: string, scopes: AuthEnvironmentScopes = AuthStandardClientScopes): IssuedSecret {
    const id = randomUUID()
    const secret = newToken()
    const now = this.#now()
    const expiresAt = now + PAIRING_LIFE_MS
    this.#store.prepare("DELETE FROM computer_pairing_links WHERE expires_at <= ?").run(now)
    this.#store
      .prepare("INSERT INTO computer_pairing_links VALUES (?, ?, ?, ?, ?, ?, ?)")
      .run(id, this.#computer, fingerprint(secret), label ?? null, JSON.stringify(scopes), now, expiresAt)
    return { id, secret, expiresAt }
  }

  pairingLinks(): ReadonlyArray<AuthPairingLink> {
    return this.#store
      .prepare(
        "SELECT * FROM computer_pairing_links WHERE computer = ? AND expires_at > ? ORDER BY created_at"
      )
      .all(this.#computer, this.#now())
      .map((row) => ({
        id: String(row["id"]),
        scopes: JSON.parse(String(row["scopes"])),
        subject: "pairing",
        ...(row["label"] === null ? {} : { label: String(row["label"]) }),
        createdAt: DateTime.makeUnsafe(Number(row["created_at"])),
        expiresAt: DateTime.makeUnsafe(Number(row["expires_at"]))
      }))
  }

  revokePairing(id: string): boolean {
    return (
      this.#store
        .prepare("DELETE FROM computer_pairing_links WHERE computer = ? AND id = ?")
        .run(this.#computer, id).changes > 0
    )
  }

  /**
   * Trades a pairing credential for a session. Null where the credential does not serve; "scope_not_granted" leaves
   * it as it was, so that the client can ask again for less.
   */
  pair(
    credential: string,
    wanted: AuthEnvironmentScopes | undefined,
    client: AuthClientMetadata
  ): { readonly token: string; readonly session: ClientSession } | "scope_not_granted" | null {
    return atomically(this.#store, () => {
      const now = this.#now()
      const link = this.#store
        .prepare(
          "SELECT * FROM computer_pairing_links WHERE computer = ? AND fingerprint = ? AND expires_at > ?"
        )
        .get(this.#computer, fingerprint(credential), now)
      if (link === undefined) return null
      const granted: AuthEnvironmentScopes = JSON.parse(String(link["scopes"]))
      const scopes = wanted ?? granted
      if (!scopes.every((scope) => granted.includes(scope))) return "scope_not_granted"
      this.revokePairing(String(link["id"]))
      this.#store.prepare("DELETE FROM computer_sessions WHERE expires_at <= ?").run(now)
      const token = newToken()
      const session: ClientSession = {
        id: AuthSessionId.make(randomUUID()),
        scopes,
        client,
        issuedAt: now,
        expiresAt: now + TOKEN_LIFE_MS,
        lastConnectedAt: null
      }
      this.#store
        .prepare("INSERT INTO computer_sessions VALUES (?, ?, ?, ?, ?, ?, ?, NULL)")
        .run(
          session.id,
          this.#computer,
          fingerprint(token),
          JSON.stringify(scopes),
          JSON.stringify(client),
          now,
          session.expiresAt
        )
      return { token, session }
    })
  }

  /** Whose access token this is, while it is good. */
  sessionByToken(token: string): ClientSession | undefined {
    const row = this.#store
      .prepare("SELECT * FROM computer_sessions WHERE computer = ? AND fingerprint = ? AND expires_at > ?")
      .get(this.#computer, fingerprint(token), this.#now())
    return row && sessionOf(row)
  }

  issueTicket(sessionId: AuthSessionId): IssuedSecret {
    const now = this.#now()
    for (const [ticket, { expiresAt }] of this.#tickets) if (expiresAt <= now) this.#tickets.delete(ticket)
    const secret = newToken()
    const expiresAt = now + TICKET_LIFE_MS
    this.#tickets.set(secret, { sessionId, expiresAt })
    return { id: randomUUID(), secret, expiresAt }
  }

  /** Lets one connection in. The session may have been revoked since the ticket was fetched. */
  takeTicket(secret: string): ClientSession | undefined {
    const ticket = this.#tickets.get(secret)
    this.#tickets.delete(secret)
    if (ticket === undefined || ticket.expiresAt <= this.#now()) return undefined
    const session = this.sessions().find(({ id }) => id === ticket.sessionId)
    if (session === undefined) return undefined
    this.#store
      .prepare("UPDATE computer_sessions SET last_connected_at = ? WHERE id = ?")
      .run(this.#now(), session.id)
    return session
  }

  sessions(): ReadonlyArray<ClientSession> {
    return this.#store
      .prepare("SELECT * FROM computer_sessions WHERE computer = ? AND expires_at > ? ORDER BY issued_at")
      .all(this.#computer, this.#now())
      .map(sessionOf)
  }

  revokeSession(id: string): boolean {
    return (
      this.#store
        .prepare("DELETE FROM computer_sessions WHERE computer = ? AND id = ?")
        .run(this.#computer, id).changes > 0
    )
  }

  /** Every access token given out so far is refused from now on. */
  expireTokens(): void {
    this.#store
      .prepare("UPDATE computer_sessions SET expires_at = ? WHERE computer = ? AND expires_at > ?")
      .run(this.#now(), this.#computer, this.#now())
  }
}

export const describeSession = (
  session: ClientSession,
  connected: boolean,
  current: boolean
): AuthClientSession => ({
  sessionId: session.id,
  subject: session.client.label ?? "client",
  scopes: session.scopes,
  method: "bearer-access-token",
  client: session.client,
  issuedAt: DateTime.makeUnsafe(session.issuedAt),
  expiresAt: DateTime.makeUnsafe(session.expiresAt),
  lastConnectedAt: session.lastConnectedAt === null ? null : DateTime.makeUnsafe(session.lastConnectedAt),
  connected,
  current
})
