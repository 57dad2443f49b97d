import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { QUICK_SYNC_MAX_PACKET_BYTES, type QuickSyncPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import { InvalidEnvelopeError } from "@quarnix/shared/crypto/envelopeRules"
import { OCR_CUT_MARK } from "../attachments/quickAttachment"

// A mailbox accepts letters only up to a certain size. Longer texts are cut, and end with a note on where to read all of it.

/** Thrown if a turn is too large even with all its texts cut. */
export class TurnTooLargeError extends InvalidEnvelopeError {
  readonly turnId: string
  constructor(turnId: string) {
    super("Quick turn exceeds the mailbox size limit")
    this.turnId = turnId
  }
}

export type PacketHeader = Omit<QuickSyncPacket, "turns">

const encoder = new TextEncoder()

/** What a value takes in a packet: the UTF-8 bytes of its JSON, exactly as it will be sealed. */
const jsonBytes = (value: unknown): number => encoder.encode(JSON.stringify(value)).length

/** The bytes of the quotation marks around a text. */
const QUOTES = 2

const isFirstHalf = (unit: number): boolean => unit >= 0xd800 && unit < 0xdc00

/** How much of a text fits into this many bytes without cutting a character in two. Every piece is measured about once. */
const lengthWithin = (text: string, bytes: number): number => {
  let [low, high, left] = [0, text.length, bytes]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    const end = isFirstHalf(text.charCodeAt(middle - 1)) ? middle + 1 : middle
    const piece = jsonBytes(text.slice(low, end)) - QUOTES
    if (piece <= left) [low, left] = [end, left - piece]
    else high = middle - 1
  }
  return low
}

/**
 * Cuts the end of a text so that it takes `excess` bytes less, with `mark` at its end. Returns the text unchanged if that would
 * not make it shorter.
 */
const cutText = (text: string, mark: string, excess: number): string => {
  const size = jsonBytes(text)
  const cut = text.slice(0, lengthWithin(text, size - excess - jsonBytes(mark))) + mark
  return jsonBytes(cut) < size ? cut : text
}

/** Cuts the answer first, then what was read in the files, and the question last. */
const cutTurn = (turn: QuickTurn, excess: number): QuickTurn => {
  const mark = `…（内容过长，完整内容在${turn.ranOn === "phone" ? "手机" : "电脑"}上）`
  let left = excess
  const shorten = (text: string, textMark: string): string => {
    if (left <= 0) return text
    const cut = cutText(text, textMark, left)
    left -= jsonBytes(text) - jsonBytes(cut)
    return cut
  }
  const answer = { ...turn.answer, text: shorten(turn.answer.text, mark) }
  const attachments = turn.user.attachments.map((attachment) =>
    attachment.ocrText === undefined
      ? attachment
      : { ...attachment, ocrText: shorten(attachment.ocrText, OCR_CUT_MARK) }
  )
  return { ...turn, answer, user: { ...turn.user, attachments, text: shorten(turn.user.text, mark) } }
}

/** Cuts the turns of a packet, one after another, until it fits into a letter. Null if it never does. */
export const fitPacket = (packet: QuickSyncPacket): QuickSyncPacket | null => {
  let excess = jsonBytes(packet) - QUICK_SYNC_MAX_PACKET_BYTES
  const turns = packet.turns.map((turn) => {
    if (excess <= 0) return turn
    const cut = cutTurn(turn, excess)
    excess -= jsonBytes(turn) - jsonBytes(cut)
    return cut
  })
  return excess <= 0 ? { ...packet, turns } : null
}

/**
 * Splits turns into as many packets as needed, each with the whole header. Without turns, a single packet carries just the title.
 */
export const splitQuickSyncPackets = (
  header: PacketHeader,
  turns: ReadonlyArray<QuickTurn>
): ReadonlyArray<QuickSyncPacket> => {
  const room = QUICK_SYNC_MAX_PACKET_BYTES - jsonBytes({ ...header, turns: [] })
  if (room < 0) throw new InvalidEnvelopeError("Quick conversation metadata exceeds the mailbox size limit")
  const packets: Array<QuickSyncPacket> = []
  let current: Array<QuickTurn> = []
  let left = room
  for (const turn of turns) {
    const size = jsonBytes(turn)
    // A comma stands between two turns.
    if (current.length > 0 && size + 1 > left) {
      packets.push({ ...header, turns: current })
      current = []
      left = room
    }
    left -= current.length > 0 ? size + 1 : size
    if (left >= 0) {
      current.push(turn)
      continue
    }
    const alone = fitPacket({ ...header, turns: [turn] })
    if (alone === null) throw new TurnTooLargeError(turn.id)
    current.push(...alone.turns)
  }
  return [...packets, { ...header, turns: current }]
}
