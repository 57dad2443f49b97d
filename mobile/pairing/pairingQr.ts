import * as Data from "effect/Data"
import { PRODUCT_RELAY_URL } from "../connection/relay/productRelay"
import {
  extractPairingUrlFromQrPayload,
  isAppLink,
  isPairingKey,
  type ParsedPairingUrl,
  parsePairingUrl,
  parseUrl
} from "./pairingLink"

/** A computer that is paired through the relay alone: what its QR code says. */
export interface PairingQrV2Payload {
  readonly relayId: string
  readonly relayUrl: string
  /** The computer's device id on the relay. */
  readonly did: string
  /** The computer's X25519 key. */
  readonly pk: string
  /** Proves that the phone saw the code. A secret, and it serves once. */
  readonly ps: string
  /** When the code expires, in seconds since the epoch. */
  readonly exp: number
  /** Tells whether phone and computer are signed in to the same account. */
  readonly ah?: string
}

type PairingPayload =
  | { readonly kind: "v1"; readonly pairingUrl: string; readonly parsed: ParsedPairingUrl }
  | { readonly kind: "v2"; readonly pairing: PairingQrV2Payload }

export class PairingQrV2InvalidError extends Data.TaggedError("PairingQrV2InvalidError")<{
  readonly detail: string
  /** True if the code is not valid now by the phone's clock. The clock may be wrong, and then no new code is any better. */
  readonly isUntimely: boolean
}> {
  override get message() {
    return this.detail
  }
}

interface PairingQrOptions {
  /** What the relay id "dev" stands for. Without it such a code is refused. */
  readonly devRelayUrl?: string
  /** The present time, in milliseconds since the epoch. */
  readonly nowMs?: number
}

/** Phone and computer need not agree on the time to the second. */
const EXPIRY_GRACE_S = 60
/** No computer issues a code that is valid for longer, whatever its clock says. */
const MAX_VALIDITY_S = 360

/** Reads a code for pairing over the relay. Null for any other text. Throws for a faulty code: it is never taken for a link. */
export const parsePairingQrV2 = (text: string, options: PairingQrOptions = {}): PairingQrV2Payload | null => {
  const url = parseUrl(text.trim())
  if (url === undefined || !isAppLink(url) || url.host !== "pair" || url.searchParams.get("v") !== "2") {
    return null
  }
  const field = (key: string) => url.searchParams.get(key)?.trim() ?? ""
  const refuseUnless = (isFine: boolean, detail: string, isUntimely = false) => {
    if (!isFine) throw new PairingQrV2InvalidError({ detail, isUntimely })
  }

  const relayId = url.searchParams.get("r") ?? ""
  const relays = new Map([
    ["c1", PRODUCT_RELAY_URL],
    ["dev", options.devRelayUrl?.trim() ?? ""]
  ])
  const relayUrl = relays.get(relayId) ?? ""
  refuseUnless(relayUrl !== "", "这不是梧岚电脑生成的二维码。")

  const [did, pk, ps, exp, ah] = [field("did"), field("pk"), field("ps"), Number(field("exp")), field("ah")]
  refuseUnless(did.length >= 1 && did.length <= 128, "二维码中的电脑设备标识无效。")
  refuseUnless(isPairingKey(pk) && isPairingKey(ps), "二维码中的配对密钥无效。")
  refuseUnless(/^\d+$/.test(field("exp")) && Number.isSafeInteger(exp), "二维码有效期无效。")
  const now = (options.nowMs ?? Date.now()) / 1000
  refuseUnless(now <= exp + EXPIRY_GRACE_S, "二维码已过期，请在电脑上刷新。", true)
  refuseUnless(exp <= now + MAX_VALIDITY_S, "二维码无效，请在电脑上刷新后重新扫码。", true)
  refuseUnless(/^(?:[\w-]{12})?$/.test(ah), "二维码中的账号标识无效。")
  return { relayId, relayUrl, did, pk, ps, exp, ...(ah !== "" && { ah }) }
}

/** What a scanned code holds. The messages of the errors it throws are for the user. */
export const parsePairingPayload = (text: string, options: PairingQrOptions = {}): PairingPayload => {
  const pairing = parsePairingQrV2(text, options)
  if (pairing !== null) return { kind: "v2", pairing }
  const pairingUrl = extractPairingUrlFromQrPayload(text)
  return { kind: "v1", pairingUrl, parsed: parsePairingUrl(pairingUrl) }
}
