/** The rows stand below one another: the first whose foot is in view. */
const firstInView = (rows: HTMLCollection, top: number): Element | undefined => {
  let [from, to] = [0, rows.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (rows[middle]!.getBoundingClientRect().bottom > top) to = middle
    else from = middle + 1
  }
  return rows[from]
}

/** Holds what is read where it is while other rows grow, come and go, for browsers that do not do so themselves. */
export const holdPlace = (scroller: HTMLElement, rows: HTMLElement): (() => void) | undefined => {
  if (CSS.supports("overflow-anchor", "auto")) return undefined
  let read: { readonly row: Element; readonly top: number } | undefined
  const remember = () => {
    const row = firstInView(rows.children, scroller.getBoundingClientRect().top)
    read = row && { row, top: row.getBoundingClientRect().top }
  }
  const hold = () => {
    const isAtEnd = scroller.scrollTop > -2
    if (!isAtEnd && read?.row.isConnected) {
      scroller.scrollTop += read.row.getBoundingClientRect().top - read.top
    }
    remember()
  }
  const observer = new ResizeObserver(hold)
  observer.observe(rows)
  observer.observe(scroller)
  scroller.addEventListener("scroll", remember)
  return () => {
    observer.disconnect()
    scroller.removeEventListener("scroll", remember)
  }
}
