/**
 * Says which texts hold what is searched for, written large or small; without words, all of them. Chinese is neither, and
 * then no text is made small first: a phone asks its system to do that, for one text after the other.
 */
export const textFinder = (query: string): ((text: string) => boolean) => {
  const wanted = query.trim().toLowerCase()
  const hasNoCase = wanted === wanted.toUpperCase()
  return (text) => (hasNoCase ? text : text.toLowerCase()).includes(wanted)
}
