import { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { openQuickEnvelope, sealQuickEnvelope } from "@quarnix/shared/crypto/quickEnvelope"
import { relayKeyPair, type RelayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import * as Schema from "effect/Schema"
import { randomBytes, randomUUID } from "node:crypto"
import type { Mailbox } from "../../mailbox/mailbox.ts"
import type { Computer } from "../computer.ts"

const AT_A_TIME = 50

const MOST_SHOWN = 20

const read = Schema.decodeUnknownSync(Schema.fromJsonString(QuickPacket))

/** What a phone cannot read: a letter that broke on its way, one of somebody it never met, one of a later time. */
export type BadLetter = "damaged" | "foreign" | "later"

const FORMAT_2 = 2

const spoilt = (body: string, kind: BadLetter): string => {
  const bytes = base64UrlToBytes(body)
  if (kind === "damaged") bytes[bytes.length - 1]! ^= 1
  if (kind === "later") bytes[0] = FORMAT_2
  return bytesToBase64Url(bytes)
}

/** What a computer and its phones write to each other about quick conversations. */
export class QuickLetters {
  readonly #computer: Computer
  readonly #mailbox: Mailbox
  #opened: ReadonlyArray<string> = []

  constructor(computer: Computer, mailbox: Mailbox) {
    this.#computer = computer
    this.#mailbox = mailbox
  }

  /** What phones have sent since the start, the latest first. */
  get opened(): ReadonlyArray<string> {
    return this.#opened
  }

  /** Hands over what phones have sent. Whatever else lies there is thrown away. */
  async fetch(take: (packet: QuickPacket) => void): Promise<void> {
    const { accountId, deviceId: to, keys, knows } = this.#computer.relayDesk
    if (accountId === null) return
    for (const { body, id } of this.#mailbox.fetch(accountId, to, AT_A_TIME)) {
      try {
        const address = { envelopeId: id, to }
        const opened = await openQuickEnvelope({ ...address, body, cipher: webCipher, recipient: keys })
        if (!knows(bytesToBase64Url(opened.senderPublicKey))) continue
        const packet = read(opened.plaintext)
        this.#opened = [JSON.stringify(packet, null, 2), ...this.#opened].slice(0, MOST_SHOWN)
        take(packet)
      } catch (error) {
        console.warn(`[sandbox] a letter could not be read: ${error}`)
      } finally {
        this.#mailbox.ack(accountId, to, [id])
      }
    }
  }

  send(packet: QuickPacket): Promise<void> {
    return this.#post(JSON.stringify(packet), this.#computer.relayDesk.keys, (body) => body)
  }

  sendBad(kind: BadLetter): Promise<void> {
    const { keys } = this.#computer.relayDesk
    const sender = kind === "foreign" ? relayKeyPair(randomBytes(32)) : keys
    return this.#post("{}", sender, (body) => spoilt(body, kind))
  }

  async #post(plaintext: string, sender: RelayKeyPair, change: (body: string) => string): Promise<void> {
    const { devices, relayDesk } = this.#computer
    const { accountId, phones } = relayDesk
    if (accountId === null) return
    for (const { mailboxId: to, publicKey } of phones) {
      if (!devices.syncsConversations(to)) continue
      const id = randomUUID()
      const body = await sealQuickEnvelope({
        sender,
        recipientPublicKey: base64UrlToBytes(publicKey),
        envelopeId: id,
        to,
        plaintext,
        cipher: webCipher,
        randomBytes
      })
      this.#mailbox.post(accountId, { id, to, body: change(body) }, true)
    }
  }
}
