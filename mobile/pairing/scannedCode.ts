import { userFacingErrorText } from "../theme/errorTexts"
import type { ParsedPairingUrl } from "./pairingLink"
import { parsePairingPayload } from "./pairingQr"

export type ScannedCode =
  | { readonly kind: "link"; readonly pairingUrl: string; readonly parsed: ParsedPairingUrl }
  | { readonly kind: "refused"; readonly message: string }

const THROUGH_RELAY =
  "这个二维码要经梧岚中转配对，这个版本还不支持。请扫描电脑上局域网配对的二维码，或手动输入地址。"

/** What a QR code that the camera read is good for. */
export const readScannedCode = (text: string): ScannedCode => {
  try {
    const payload = parsePairingPayload(text)
    if (payload.kind === "v2") return { kind: "refused", message: THROUGH_RELAY }
    return { kind: "link", pairingUrl: payload.pairingUrl, parsed: payload.parsed }
  } catch (error) {
    return { kind: "refused", message: userFacingErrorText(error, "无法识别扫描到的二维码。") }
  }
}
