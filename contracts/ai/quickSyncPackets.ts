import * as Schema from "effect/Schema"
import { Instant, QuickConversationMeta, QuickTurn, Role } from "./quickConversation.ts"

// The packets with which a phone and its computers keep quick conversations in step. Each is sealed for one receiver.

/** The largest packet: the size of its JSON in UTF-8, before it is sealed. */
export const QUICK_SYNC_MAX_PACKET_BYTES = 180 * 1024

const MailboxId = Schema.String.check(Schema.isPattern(/^[A-Za-z0-9._:-]{1,128}$/))
/** The id of a conversation or a turn: a version 4 UUID in lower case. */
const Id = Schema.String.check(
  Schema.isPattern(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
)
const isId = Schema.is(Id)

export const QuickSyncSender = Schema.Struct({
  role: Role,
  mailboxId: MailboxId,
  label: Schema.optionalKey(Schema.String)
})
export type QuickSyncSender = typeof QuickSyncSender.Type

const ofKind = <Kind extends string>(kind: Kind) => ({
  v: Schema.Literal(1),
  kind: Schema.Literal(kind),
  from: QuickSyncSender
})

const isWebAddress = (text: string): boolean => /^https?:/i.test(text) && URL.canParse(text)

/** Sources may link to web pages only, and everything that is drawn needs a name. */
const canBeShown = ({ citations = [], steps, user }: QuickTurn): boolean =>
  citations.every(
    ({ marker, title, url }) => marker !== "" && title !== "" && (url === undefined || isWebAddress(url))
  ) && [...steps.map(({ title }) => title), ...user.attachments.map(({ name }) => name)].every(Boolean)

/** Finished turns of a conversation, the oldest first; none where only its title is new. */
export const QuickSyncPacket = Schema.Struct({
  ...ofKind("quick.sync"),
  conversation: QuickConversationMeta,
  turns: Schema.Array(QuickTurn)
}).check(
  Schema.makeFilter(({ conversation, turns }) =>
    isId(conversation.id) &&
    turns.every((turn) => isId(turn.id) && turn.conversationId === conversation.id && canBeShown(turn))
      ? undefined
      : "a conversation and its own turns, by their ids, with nothing in them that cannot be shown"
  )
)
export type QuickSyncPacket = typeof QuickSyncPacket.Type

export const QuickDeletePacket = Schema.Struct({
  ...ofKind("quick.delete"),
  conversation: Schema.Struct({ id: Id }),
  deletedAt: Instant
})
export type QuickDeletePacket = typeof QuickDeletePacket.Type

/** Says that the conversation was moved into a case on one computer, and continues there. */
export const QuickTransferPacket = Schema.Struct({
  ...ofKind("quick.transfer"),
  conversation: Schema.Struct({ id: Id }),
  project: Schema.Struct({ id: Schema.NonEmptyString, title: Schema.String }),
  owner: Schema.Struct({ mailboxId: MailboxId, label: Schema.optionalKey(Schema.String) }),
  transferredAt: Instant
})
export type QuickTransferPacket = typeof QuickTransferPacket.Type

export const QuickPacket = Schema.Union([QuickSyncPacket, QuickDeletePacket, QuickTransferPacket])
export type QuickPacket = typeof QuickPacket.Type
