// What one turn of the user may carry.

export const PROVIDER_SEND_TURN_MAX_INPUT_CHARS = 120_000
export const PROVIDER_SEND_TURN_MAX_ATTACHMENTS = 8
export const PROVIDER_SEND_TURN_MAX_IMAGE_BYTES = 10 * 1024 * 1024
export const PROVIDER_SEND_TURN_MAX_FILE_BYTES = 50 * 1024 * 1024
export const PROVIDER_SEND_TURN_SUPPORTED_IMAGE_MIME_TYPES = [
  "image/gif",
  "image/jpeg",
  "image/png",
  "image/webp"
] as const

/** Expects the type alone, without white space or parameters, in any letter case. */
export const isProviderSendTurnSupportedImageMimeType = (mimeType: string): boolean =>
  (PROVIDER_SEND_TURN_SUPPORTED_IMAGE_MIME_TYPES as ReadonlyArray<string>).includes(mimeType.toLowerCase())
