/**
 * Turns "１．５" and "1。5", as Chinese input methods write them, into "1.5". Also removes the invisible marks that copied
 * texts contain.
 */
export const halfWidth = (text: string): string =>
  text
    .replace(/[！-～]/g, (character) => String.fromCharCode(character.charCodeAt(0) - 0xfee0))
    .replaceAll("。", ".")
    .replace(/\p{Cf}/gu, "")
