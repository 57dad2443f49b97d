/**
 * Chinese input methods write figures, signs and letters in full width, and "。" for a decimal point. Copied texts bring marks
 * along that nobody sees.
 */
export const halfWidth = (text: string): string =>
  text
    .replace(/[！-～]/g, (character) => String.fromCharCode(character.charCodeAt(0) - 0xfee0))
    .replaceAll("。", ".")
    .replace(/\p{Cf}/gu, "")
