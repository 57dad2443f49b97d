import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { QUICK_SYNC_MAX_PACKET_BYTES, type QuickSyncPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import { InvalidEnvelopeError } from "@quarnix/shared/crypto/quickEnvelope"

// A mailbox takes letters up to a size. What is longer is cut, and says where all of it can be read.

/** What is too large in it is no text that could be cut. */
export class TurnTooLargeError extends InvalidEnvelopeError {
  readonly turnId: string
  constructor(turnId: string) {
    super("Quick turn exceeds the mailbox size limit")
    this.turnId = turnId
  }
}

export type PacketHeader = Omit<QuickSyncPacket, "turns">

/** Ends a recognised text of which only the beginning is there. */
export const OCR_CUT = "…（已截断）"

const encoder = new TextEncoder()

const fits = (packet: QuickSyncPacket): boolean =>
  encoder.encode(JSON.stringify(packet)).length <= QUICK_SYNC_MAX_PACKET_BYTES

/** As much of a text as fits, by whole characters. An empty one stays empty. */
const cutText = (text: string, mark: string, fitsWith: (text: string) => boolean): string => {
  const characters = Array.from(text)
  if (characters.length === 0) return text
  let [low, high] = [0, characters.length]
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (fitsWith(characters.slice(0, middle).join("") + mark)) low = middle
    else high = middle - 1
  }
  return characters.slice(0, low).join("") + mark
}

/** The answer goes first, then what was read in the files, and the question last. */
const cutTurn = (turn: QuickTurn, fitsWith: (turn: QuickTurn) => boolean): QuickTurn => {
  const mark = `…（内容过长，完整内容在${turn.ranOn === "phone" ? "手机" : "电脑"}上）`
  let cut = turn
  const shorten = (text: string, textMark: string, withText: (text: string) => QuickTurn) => {
    if (!fitsWith(cut)) cut = withText(cutText(text, textMark, (each) => fitsWith(withText(each))))
  }
  shorten(turn.answer.text, mark, (text) => ({ ...cut, answer: { ...cut.answer, text } }))
  for (const [index, { ocrText }] of turn.user.attachments.entries()) {
    if (ocrText === undefined) continue
    shorten(ocrText, OCR_CUT, (text) => {
      const attachments = cut.user.attachments.map((each, at) =>
        at === index ? { ...each, ocrText: text } : each
      )
      return { ...cut, user: { ...cut.user, attachments } }
    })
  }
  shorten(turn.user.text, mark, (text) => ({ ...cut, user: { ...cut.user, text } }))
  return cut
}

/** A packet as it may be: its turns are cut one after another until it fits. Null when it never does. */
export const fitPacket = (packet: QuickSyncPacket): QuickSyncPacket | null => {
  let fitted = packet
  for (const [index, turn] of packet.turns.entries()) {
    if (fits(fitted)) return fitted
    const withTurn = (cut: QuickTurn) => ({
      ...fitted,
      turns: fitted.turns.map((each, at) => (at === index ? cut : each))
    })
    fitted = withTurn(cutTurn(turn, (cut) => fits(withTurn(cut))))
  }
  return fits(fitted) ? fitted : null
}

/** As many packets as it takes, each with the whole header. One without turns carries the title. */
export const splitQuickSyncPackets = (
  header: PacketHeader,
  turns: ReadonlyArray<QuickTurn>
): ReadonlyArray<QuickSyncPacket> => {
  const packets: Array<QuickSyncPacket> = []
  let current: QuickSyncPacket = { ...header, turns: [] }
  if (!fits(current)) {
    throw new InvalidEnvelopeError("Quick conversation metadata exceeds the mailbox size limit")
  }
  for (const turn of turns) {
    const together = { ...header, turns: [...current.turns, turn] }
    if (fits(together)) {
      current = together
      continue
    }
    if (current.turns.length > 0) packets.push(current)
    const alone = fitPacket({ ...header, turns: [turn] })
    if (alone === null) throw new TurnTooLargeError(turn.id)
    current = alone
  }
  return [...packets, current]
}
