import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { openQuickEnvelope } from "@quarnix/shared/crypto/quickEnvelope"
import { OFFLINE_SYNC_ALG, sealSyncRecord } from "@quarnix/shared/crypto/syncRecord"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import * as Schema from "effect/Schema"
import { randomBytes } from "node:crypto"
import type { Mailbox } from "../../mailbox/mailbox.ts"
import type { Computer } from "../computer.ts"
import { Refused } from "../refusal.ts"

const Key = Schema.Struct({ syncKey: Schema.String })

/** A command as it was sealed. */
const Command = Schema.fromJsonString(
  Schema.Struct({
    v: Schema.Literal(1),
    kind: Schema.Literal("cmd.v1"),
    commandId: Schema.String,
    sentAt: Schema.String,
    op: Schema.String,
    payload: Schema.Unknown
  })
)

/** What was opened, for the console and for tests. */
const Opened = Schema.Array(
  Schema.Struct({
    commandId: Schema.String,
    op: Schema.String,
    sentAt: Schema.String,
    payload: Schema.Unknown
  })
)

const MOST_SHOWN = 20

export class SleepingPart {
  readonly #computer: Computer
  readonly #mailbox: Mailbox
  /** By its collection and its name there, what phones can read already. */
  readonly #published = new Map<string, string>()
  /** Whether something was written down since the cases were looked through: that takes a while. */
  #areCasesDue = true
  #lastSequence = 0

  constructor(computer: Computer, mailbox: Mailbox) {
    this.#computer = computer
    this.#mailbox = mailbox
    computer.documents.onWritten(() => (this.#areCasesDue = true))
  }

  get key() {
    const { documents, relayDesk } = this.#computer
    const { syncKey } = documents.readOr("sync-key", Key, () => this.#newKey())
    return { syncKey, did: relayDesk.deviceId, alg: OFFLINE_SYNC_ALG }
  }

  get opened(): ReadonlyArray<string> {
    const commands = this.#computer.documents.readOr("opened-commands", Opened, () => [])
    return commands
      .slice(-MOST_SHOWN)
      .toReversed()
      .map((command) => JSON.stringify(command, null, 2))
  }

  renewKey(): void {
    this.#computer.documents.write("sync-key", Key, this.#newKey())
    this.#published.clear()
    this.#areCasesDue = true
  }

  async work(): Promise<void> {
    const account = this.#computer.relayDesk.accountId
    if (account === null) return
    await this.#takeCommands(account)
    for (const [collection, make] of Object.entries(this.#computer.whileAsleep.published)) {
      await this.#publish(account, collection, collection, make())
    }
    await this.#publishCases(account)
  }

  async #publishCases(account: string): Promise<void> {
    const { orchestration, whileAsleep } = this.#computer
    if (!this.#areCasesDue && orchestration.sequence === this.#lastSequence) return
    this.#areCasesDue = false
    this.#lastSequence = orchestration.sequence
    for (const [collection, make] of Object.entries(whileAsleep.publishedOfCases)) {
      for (const [projectId, record] of make()) await this.#publish(account, collection, projectId, record)
    }
  }

  #newKey() {
    return { syncKey: bytesToBase64Url(randomBytes(32)) }
  }

  async #takeCommands(account: string): Promise<void> {
    const { relayDesk } = this.#computer
    const to = `cmd:${relayDesk.deviceId}`
    for (const { body, id } of this.#mailbox.fetch(account, to, 50)) {
      try {
        const { plaintext, senderPublicKey } = await openQuickEnvelope({
          body,
          cipher: webCipher,
          recipient: relayDesk.keys,
          envelopeId: id,
          to
        })
        // Whoever has this computer's key can seal for it: only phones that were let in may command it.
        if (relayDesk.knows(bytesToBase64Url(senderPublicKey))) {
          this.#carryOut(Schema.decodeUnknownSync(Command)(plaintext))
        }
      } catch (error) {
        if (!(error instanceof Refused)) console.warn(`[sandbox] an envelope could not be opened: ${error}`)
      }
      this.#mailbox.ack(account, to, [id])
    }
  }

  #carryOut({ commandId, op, payload, sentAt }: typeof Command.Type): void {
    const { documents, speech } = this.#computer
    const opened = documents.readOr("opened-commands", Opened, () => [])
    if (opened.some((command) => command.commandId === commandId)) return
    documents.write("opened-commands", Opened, [...opened, { commandId, op, sentAt, payload }])
    const { operations } = this.#computer.whileAsleep
    if (Object.hasOwn(operations, op))
      operations[op]!({ commandId, ...speech.heard(payload as object) } as never)
  }

  async #publish(
    account: string,
    collection: string,
    item: string,
    { generatedAt: _, ...made }: { readonly generatedAt?: unknown }
  ): Promise<void> {
    const snapshot = this.#computer.speech.said(made)
    const place = `${collection}:${item}`
    const text = JSON.stringify(snapshot)
    if (text === this.#published.get(place)) return
    this.#published.set(place, text)
    const { alg, did, syncKey } = this.key
    const { updatedAt } = this.#computer.speech.said({ updatedAt: new Date().toISOString() })
    const name = { collection, id: `${did}:${item}` }
    const ciphertext = await sealSyncRecord({
      ...name,
      cipher: webCipher,
      syncKey: base64UrlToBytes(syncKey),
      plaintext: JSON.stringify({ ...snapshot, generatedAt: updatedAt }),
      nonce: randomBytes(12)
    })
    this.#mailbox.publish(account, { ...name, alg, ciphertext, updatedAt })
  }
}
