const FIELDS = "input, textarea, [contenteditable]"
const STRUCK_OUT = '.line-through, [style*="line-through"]'
const MARKED = /~~(.*?)~~/gs

/** Without what keeps a case number on one line: with it, a search for the number finds nothing elsewhere. */
const asWritten = (text: string): string => text.replaceAll("\u2060", "").replaceAll("\u00a0", " ").trim()

/**
 * Words of one paragraph take the look of the pleading into which they are pasted. The browser would add the app's colours,
 * which are white on black at night. Whatever else is selected is left to the browser.
 */
export const copyPart = (event: ClipboardEvent): void => {
  const { clipboardData, target } = event
  const selection = getSelection()
  const text = asWritten(selection?.toString() ?? "")
  const isInField = target instanceof Element && target.closest(FIELDS) !== null
  if (isInField || !clipboardData || !selection || text === "" || /[\n\t]/.test(text)) return
  const part = document.createElement("div")
  part.append(selection.getRangeAt(0).cloneContents())
  if (part.querySelector("img") !== null) return
  event.preventDefault()
  const struckOut = part.querySelectorAll(STRUCK_OUT)
  if (struckOut.length === 0) return clipboardData.setData("text/plain", text)
  for (const words of struckOut) words.textContent = `~~${words.textContent}~~`
  const marked = asWritten(part.textContent)
  // Where no line through a word can be seen, "乙方~~不~~承担" would say the opposite.
  clipboardData.setData("text/plain", marked.replace(MARKED, "").trim() || text)
  part.textContent = marked
  clipboardData.setData("text/html", part.innerHTML.replace(MARKED, "<s>$1</s>"))
}
