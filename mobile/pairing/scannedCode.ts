import { userFacingErrorText } from "../theme/text/errorTexts"
import type { ParsedPairingUrl } from "./pairingLink"
import { PairingQrV2InvalidError, type PairingQrV2Payload, parsePairingPayload } from "./pairingQr"

export type ScannedCode =
  | { readonly kind: "link"; readonly pairingUrl: string; readonly parsed: ParsedPairingUrl }
  /** The code of a computer that lets the phone in over the relay. */
  | { readonly kind: "relay"; readonly computer: PairingQrV2Payload }
  | { readonly kind: "refused"; readonly message: string }

const CLOCK_HINT = "如果刷新后仍然无效，请把手机和电脑的日期时间都设为自动。"

/** What a QR code that the camera read is good for. */
export const readScannedCode = (text: string): ScannedCode => {
  try {
    const payload = parsePairingPayload(text)
    if (payload.kind === "v2") return { kind: "relay", computer: payload.pairing }
    return { kind: "link", pairingUrl: payload.pairingUrl, parsed: payload.parsed }
  } catch (error) {
    const message = userFacingErrorText(error, "无法识别扫描到的二维码。")
    const isUntimely = error instanceof PairingQrV2InvalidError && error.isUntimely
    return { kind: "refused", message: isUntimely ? `${message}\n${CLOCK_HINT}` : message }
  }
}
