import { ExecutionEnvironmentDescriptor } from "@quarnix/contracts/environment/environmentDescriptor"
import { AuthSessionId } from "@quarnix/contracts/identifiers"
import { PairRequest } from "@quarnix/contracts/relay/relayPairing"
import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { relayKeyPair, type RelayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { accountHint, computePairingProof } from "@quarnix/shared/crypto/relayPairing"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import * as Socket from "effect/socket/Socket"
import { randomBytes, randomUUID } from "node:crypto"
import { announced, type Ending, type PhoneLink } from "../../relay/phoneLink.ts"
import type { Access, ClientSession } from "../access.ts"
import type { ComputerKind } from "../computerKind.ts"
import type { Documents } from "../documents.ts"
import type { Connections } from "../socket/connections.ts"
import { openSealedSession, type SealedSession } from "./sealedSession.ts"

const CODE_LIFE_MS = 300_000
const PATIENCE_SECONDS = 60

const Identity = Schema.Struct({ deviceId: Schema.String, privateKey: Schema.String })

/** The session of each phone that may come over the relay, by the phone's public key. */
const Phones = Schema.Record(Schema.String, AuthSessionId)

/** The mailbox of each phone, by its public key. */
const Mailboxes = Schema.Record(Schema.String, Schema.String)

/** What the user is asked before a phone is let in. */
export interface OpenRequest {
  readonly phone: string
  /** To be compared with those on the phone. */
  readonly digits: string
  /** Milliseconds since the epoch. */
  readonly until: number
  readonly decide: (answer: "allowed" | "rejected") => Effect.Effect<void>
}

/** The calls that come over a sealed session, as if they came over a socket. */
const socketOver = (session: SealedSession, first: string): Socket.Socket => {
  const early = [first]
  const gone = new Socket.SocketError({ reason: new Socket.SocketCloseError({ code: 1000 }) })
  const write = (chunk: Uint8Array | string | Socket.CloseEvent) =>
    typeof chunk === "string" ? session.send(chunk) : Effect.void
  return Socket.make({
    reader: Effect.succeed({
      pull: Effect.suspend(() => {
        const text = early.pop()
        return text === undefined
          ? Effect.mapBoth(session.take, { onSuccess: (next) => [next] as const, onFailure: () => gone })
          : Effect.succeed([text] as const)
      }),
      upgrade: () => Effect.die("a session over the relay is sealed already")
    }),
    writer: Effect.succeed({
      write,
      writeAll: (chunks) => Effect.forEach(chunks, write, { discard: true })
    })
  })
}

/** What a computer gives to its `RelayDesk`. */
interface Owner {
  readonly access: Access
  readonly awake: boolean
  readonly connections: Connections
  readonly descriptor: ExecutionEnvironmentDescriptor
  readonly documents: Documents
  readonly kind: ComputerKind
  readonly label: string
}

/** Where a computer receives the phones that come over the relay. */
export class RelayDesk {
  readonly deviceId: string
  /** The account to which the computer is signed in. */
  accountId: string | null = null
  readonly #computer: Owner
  readonly keys: RelayKeyPair
  readonly #startedAt = new Date().toISOString()
  #code = { secret: "", expiresAt: 0 }
  #request: OpenRequest | null = null
  /** One phone at a time is served over the relay. */
  #served: { readonly phone: PhoneLink; readonly key: string } | null = null

  constructor(computer: Owner) {
    this.#computer = computer
    const identity = computer.documents.readOr("relay", Identity, () => ({
      deviceId: randomUUID(),
      privateKey: randomBytes(32).toString("base64url")
    }))
    this.deviceId = identity.deviceId
    this.keys = relayKeyPair(base64UrlToBytes(identity.privateKey))
  }

  get isOnline(): boolean {
    return this.#computer.awake
  }

  get publicKey(): string {
    return bytesToBase64Url(this.keys.publicKey)
  }

  get request(): OpenRequest | null {
    return this.#request
  }

  /** What the relay tells phones of the same account about this computer. */
  get listing() {
    const { kind, label } = this.#computer
    return {
      device_id: this.deviceId,
      public_key: this.publicKey,
      label,
      platform: kind.platform.os,
      connected_at: this.#startedAt,
      busy: this.#request !== null
    }
  }

  /** The text of a QR code that pairs one phone, and only for a while. */
  get code(): string {
    if (this.#code.expiresAt <= Date.now()) this.renewCode()
    const link = new URL("veskora://pair")
    link.search = new URLSearchParams({
      v: "2",
      r: "c1",
      did: this.deviceId,
      pk: this.publicKey,
      ps: this.#code.secret,
      exp: String(Math.floor(this.#code.expiresAt / 1000)),
      ...(this.accountId !== null && { ah: accountHint(this.accountId) })
    }).toString()
    return link.toString()
  }

  renewCode(): void {
    this.#code = { secret: randomBytes(32).toString("base64url"), expiresAt: Date.now() + CODE_LIFE_MS }
  }

  /** From now on the phone with that key is let in for the session's client. */
  know(phonePublicKey: string, session: ClientSession): void {
    const { documents } = this.#computer
    documents.write("relay-phones", Phones, { ...this.#phones, [phonePublicKey]: session.id })
  }

  /** Tells the phone that is served, if there is one, and lets it go. */
  end(ending: Ending): Effect.Effect<void> {
    return this.#served?.phone.end(ending) ?? Effect.void
  }

  /** Serves a phone until it leaves or the computer lets it go. The result is what the phone is told then. */
  answer(phone: PhoneLink): Effect.Effect<Ending> {
    return Effect.gen({ self: this }, function* () {
      const session = yield* openSealedSession(phone, this.deviceId, this.keys)
      const first = yield* session.take
      const asksToPair = Schema.decodeUnknownOption(Schema.fromJsonString(PairRequest))(first)
      if (asksToPair._tag === "Some") {
        yield* session.send(
          JSON.stringify({ type: "pair_result", ...(yield* this.#pair(session, asksToPair.value)) })
        )
        // The phone closes once it has read that.
        return yield* Effect.never
      }
      const { access, connections } = this.#computer
      const known = this.#phones[session.phonePublicKey]
      const client = known && access.takeTicket(access.issueTicket(known).secret)
      if (!client) return { code: 4403, reason: "not_paired" }

      const served = { phone, key: session.phonePublicKey }
      const before = this.#served
      this.#served = served
      if (before !== null) {
        // A phone that comes again has lost its connection, and has not been replaced.
        const isSame = before.key === served.key
        yield* before.phone.end(isSame ? { code: 1000, reason: "" } : announced("mobile_replaced"))
      }
      yield* connections.answer(client, Effect.succeed(socketOver(session, first))).pipe(
        Effect.ensuring(
          Effect.sync(() => {
            if (this.#served === served) this.#served = null
          })
        )
      )
      return announced("peer_disconnected")
    }).pipe(Effect.catch(Effect.succeed))
  }

  /** Whether a phone with that key has been let in. */
  readonly knows = (phonePublicKey: string): boolean => this.#phones[phonePublicKey] !== undefined

  /** The phones that have a mailbox, and can be written to. */
  get phones(): ReadonlyArray<{ readonly publicKey: string; readonly mailboxId: string }> {
    return Object.entries(this.#mailboxes).map(([publicKey, mailboxId]) => ({ publicKey, mailboxId }))
  }

  get #mailboxes(): typeof Mailboxes.Type {
    return this.#computer.documents.readOr("phone-mailboxes", Mailboxes, () => ({}))
  }

  get #phones(): typeof Phones.Type {
    return this.#computer.documents.readOr("relay-phones", Phones, () => ({}))
  }

  /** Whether the phone has proved that it read the code. The code then ends: it pairs one phone. */
  #takeCode({ phonePublicKey, terms }: SealedSession, proof: string | undefined): boolean {
    const { expiresAt, secret } = this.#code
    const expected = computePairingProof(base64UrlToBytes(secret), { ...terms, phonePublicKey })
    if (expiresAt <= Date.now() || proof !== expected) return false
    this.renewCode()
    return true
  }

  #pair(session: SealedSession, { device, mode, proof }: PairRequest) {
    return Effect.gen({ self: this }, function* () {
      const refused = (reason: string) => ({ ok: false, reason })
      if (this.#request !== null) return refused("in_use")
      // The relay has seen to it that the phone is of the same account.
      if (mode !== "account" && !this.#takeCode(session, proof)) return refused("invalid_or_expired")

      const decided = yield* Deferred.make<"allowed" | "rejected">()
      this.#request = {
        phone: device.label,
        digits: session.digits,
        until: Date.now() + PATIENCE_SECONDS * 1000,
        decide: (answer) => Effect.asVoid(Deferred.succeed(decided, answer))
      }
      yield* session.send(JSON.stringify({ type: "pair_pending", timeoutSeconds: PATIENCE_SECONDS }))
      const answer = yield* Deferred.await(decided).pipe(
        Effect.timeoutOrElse({
          duration: PATIENCE_SECONDS * 1000,
          orElse: () => Effect.succeed("timeout" as const)
        }),
        Effect.ensuring(Effect.sync(() => (this.#request = null)))
      )
      if (answer !== "allowed") return refused(answer)

      const { access, descriptor } = this.#computer
      const client = { deviceType: "mobile" as const, label: device.label, os: device.platform }
      const paired = access.pair(access.issuePairing().secret, undefined, client)
      if (paired === null || paired === "scope_not_granted") return refused("bad_request")
      this.know(session.phonePublicKey, paired.session)
      this.#computer.documents.write("phone-mailboxes", Mailboxes, {
        ...this.#mailboxes,
        [session.phonePublicKey]: device.id
      })
      return {
        ok: true,
        environment: Schema.encodeSync(ExecutionEnvironmentDescriptor)(descriptor),
        pairingToken: paired.token
      }
    })
  }
}
