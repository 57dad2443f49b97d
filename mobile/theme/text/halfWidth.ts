import { plainWidth } from "@quarnix/shared/textFinder"

/**
 * Turns "１．５" and "1。5", as Chinese input methods write them, into "1.5". Copied texts contain invisible marks, which are removed,
 * and other characters for 月 and 日, without which a monthly rate would count as a yearly one.
 */
export const halfWidth = (text: string): string =>
  text
    .replace(/[\u2e80-\u2fd5！-～]/g, (character) => plainWidth(character))
    .replaceAll("。", ".")
    .replace(/\p{Cf}/gu, "")
