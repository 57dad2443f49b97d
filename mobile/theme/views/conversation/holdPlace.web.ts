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

interface Read {
  readonly element: Element
  readonly top: number
}

/** What stands at `top`: the row, what of the row, and so on down to a paragraph, because a turned window changes a row's height. */
const readAt = (rows: Element, top: number): ReadonlyArray<Read> => {
  const read: Array<Read> = []
  let element: Element | undefined = rows
  while ((element = element.children[firstInView(element.children, top)]))
    read.push({ element, top: element.getBoundingClientRect().top })
  return read
}

export interface HeldPlace {
  /** Call it before going to another place. */
  readonly letGo: () => void
  readonly close: () => void
}

/** Whether the browser holds the place by itself. Firefox does, but now and then goes to the end while a reply grows there. */
const HOLDS_BY_ITSELF = CSS.supports("overflow-anchor", "auto") && !navigator.userAgent.includes("Firefox/")

/**
 * Holds what is read where it is while other rows grow, come and go. Most browsers do so themselves, but not while another screen
 * covers the list.
 */
export const holdPlace = (scroller: HTMLElement, rows: HTMLElement): HeldPlace => {
  if (!HOLDS_BY_ITSELF) scroller.style.overflowAnchor = "none"
  let wasCovered = false
  let read: ReadonlyArray<Read> = []
  let readFrom = 0
  const hold = () => {
    // While the list is covered, nothing in it has a place.
    if (scroller.clientHeight === 0) return void (wasCovered = true)
    const last = read.findLast(({ element }) => element.isConnected)
    if (last && (wasCovered || !HOLDS_BY_ITSELF)) {
      // Where the element would be if only the reader had moved it.
      const top = last.top + (wasCovered ? 0 : readFrom - scroller.scrollTop)
      const shift = last.element.getBoundingClientRect().top - top
      // Setting a new place would end the way on which the reader's wheel still is.
      if (Math.abs(shift) > 0.5) scroller.scrollBy(0, shift)
    }
    wasCovered = false
    readFrom = scroller.scrollTop
    read = readFrom > -2 ? [] : readAt(rows, scroller.getBoundingClientRect().top)
  }
  const observer = new ResizeObserver(hold)
  observer.observe(scroller)
  // What stands below the rows grows with the message that is being written, too.
  if (!HOLDS_BY_ITSELF) observer.observe(rows.parentElement!)
  scroller.addEventListener("scroll", hold)
  // That may already grow before the browser tells of any size.
  hold()
  return {
    letGo: () => void (read = []),
    close: () => {
      observer.disconnect()
      scroller.removeEventListener("scroll", hold)
    }
  }
}
