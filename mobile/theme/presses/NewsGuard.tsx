import { useLayoutEffect, useRef } from "react"
import { catchMoves } from "./pressGuard"

/**
 * Put it before the rows of a list to which a computer may add rows. Rows in a `DecidingView` that have moved then take no press
 * for a moment. `news` holds the keys of all rows.
 */
export function NewsGuard({ news }: { readonly news: string }) {
  const tellOfNews = useRef(() => {})
  useLayoutEffect(() => {
    // Marks the change as news. This does not run when the page closes, which is no news.
    tellOfNews.current()
    // React ends the old effect while all rows are still in their old places, which are noted here.
    return news === "" ? undefined : () => void (tellOfNews.current = catchMoves())
  }, [news])
  return null
}
