/** Signs of full width that do not lie as far behind the plain one as all others. */
const PLAIN_SIGNS: Readonly<Record<string, string>> = { "\u3000": " ", "￥": "¥" }

const FULL_WIDTH = /[\uff01-\uff5e\u3000￥]/g
const BEHIND = 0xfee0

/** Chinese keyboards write （1）, programs (1). As long as before, so that places in the text stay. */
export const plainWidth = (text: string): string =>
  text.replace(FULL_WIDTH, (sign) => PLAIN_SIGNS[sign] ?? String.fromCharCode(sign.charCodeAt(0) - BEHIND))

/** Letters and figures are plain on every keyboard that writes Chinese. */
const SIGNS = /[!%(),:;?]/g

/** For whoever searches only for what is asked literally: the text as it was typed, and as others may have written it. */
export const inBothWidths = (text: string): ReadonlyArray<string> => {
  const plain = plainWidth(text)
  const wide = plain.replace(SIGNS, (sign) => String.fromCharCode(sign.charCodeAt(0) + BEHIND))
  return [...new Set([text, plain, wide])]
}

/** As texts are compared when somebody searches. */
export const searchable = (text: string): string => plainWidth(text).toLowerCase()

const HAS_WIDTHS = /[ -~¥]/

/**
 * Says which texts hold what is searched for, written large or small, in either width; without words, all of them. Chinese
 * has neither, and then no text is changed first: a phone asks its system to do that, for one text after the other.
 */
export const textFinder = (query: string): ((text: string) => boolean) => {
  const wanted = searchable(query.trim())
  const [hasCase, hasWidths] = [wanted !== wanted.toUpperCase(), HAS_WIDTHS.test(wanted)]
  return (text) => {
    const plain = hasWidths ? plainWidth(text) : text
    return (hasCase ? plain.toLowerCase() : plain).includes(wanted)
  }
}
