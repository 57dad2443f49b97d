/** The index of the first row that ends below `top`, which is the first one in view. */
export const firstInView = (rows: HTMLCollection, top: number): number => {
  let [from, to] = [0, rows.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (rows[middle]!.getBoundingClientRect().bottom > top) to = middle
    else from = middle + 1
  }
  return from
}

/** Holds what is read where it is while other rows grow, come and go, for browsers that do not do so themselves. */
export const holdPlace = (scroller: HTMLElement, rows: HTMLElement): (() => void) | undefined => {
  if (CSS.supports("overflow-anchor", "auto")) return undefined
  let read: { readonly row: Element; readonly top: number; readonly scrollTop: number } | undefined
  const hold = () => {
    if (read?.row.isConnected) {
      // Where the row would be had only the reader moved it.
      const top = read.top + read.scrollTop - scroller.scrollTop
      const shift = read.row.getBoundingClientRect().top - top
      if (Math.abs(shift) > 0.5) scroller.scrollTop += shift
    }
    const { scrollTop } = scroller
    const isAtEnd = scrollTop > -2
    const row = isAtEnd
      ? undefined
      : rows.children[firstInView(rows.children, scroller.getBoundingClientRect().top)]
    read = row && { row, top: row.getBoundingClientRect().top, scrollTop }
  }
  const observer = new ResizeObserver(hold)
  observer.observe(rows)
  observer.observe(scroller)
  scroller.addEventListener("scroll", hold)
  return () => {
    observer.disconnect()
    scroller.removeEventListener("scroll", hold)
  }
}
