const FIELDS = "input, textarea, [contenteditable]"
/** A picture inside a link does not count: it is only the icon of the site. */
const PICTURE = "img:not(a img)"
const STRUCK_OUT = '.line-through, [style*="line-through"]'

/**
 * The text without the characters that keep a case number on one line: with them, a search for the number finds nothing
 * elsewhere.
 */
const asWritten = (text: string): string => text.replaceAll("\u2060", "").replaceAll("\u00a0", " ")

/** A selection may reach over texts that do not belong to it: the label of a code, and screens that are hidden. */
const canBeSelected = (element: Element): boolean =>
  element.getClientRects().length > 0 &&
  getComputedStyle(element).getPropertyValue("-webkit-user-select") !== "none"

/** The selected words without their look. Those that are struck out are in an `<s>`, even if nothing else is selected. */
const wordsOf = (range: Range): HTMLElement => {
  const { commonAncestorContainer, endContainer, endOffset, startContainer, startOffset } = range
  const words = document.createElement("div")
  const texts = document.createTreeWalker(commonAncestorContainer.parentNode!, NodeFilter.SHOW_TEXT)
  while (texts.nextNode() !== null) {
    const text = texts.currentNode as Text
    const around = text.parentElement!
    if (!range.intersectsNode(text) || !canBeSelected(around)) continue
    const end = text === endContainer ? endOffset : text.length
    const selected = asWritten(text.data.slice(text === startContainer ? startOffset : 0, end))
    if (selected === "") continue
    const isStruckOut = around.closest(STRUCK_OUT) !== null
    const place = isStruckOut ? words.appendChild(document.createElement("s")) : words
    place.append(selected)
  }
  return words
}

/**
 * Words of one paragraph take the look of the pleading into which they are pasted. The browser would add the app's colours,
 * which are white on black at night. Whatever else is selected is left to the browser.
 */
export const copyPart = (event: ClipboardEvent): void => {
  const { clipboardData, target } = event
  const selection = getSelection()
  const text = asWritten(selection?.toString() ?? "").trim()
  const isInField = target instanceof Element && target.closest(FIELDS) !== null
  if (isInField || !clipboardData || !selection || text === "" || /[\n\t]/.test(text)) return
  const range = selection.getRangeAt(0)
  if (range.cloneContents().querySelector(PICTURE) !== null) return
  const words = wordsOf(range)
  event.preventDefault()
  const struckOut = words.querySelectorAll("s")
  if (struckOut.length === 0) return clipboardData.setData("text/plain", text)
  clipboardData.setData("text/html", words.innerHTML)
  // A plain text cannot show a line through a word: "乙方~~不~~承担" would say the opposite.
  for (const each of struckOut) each.remove()
  clipboardData.setData("text/plain", words.textContent.trim() || text)
}
