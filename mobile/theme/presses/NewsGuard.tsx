import { useLayoutEffect, useRef } from "react"
import { catchMoves } from "./pressGuard"

/**
 * Stands before the rows of a list to which a computer may add others: what has moved then takes no press for a moment, if it lies
 * in a `DecidingView`. `news` are the keys of all rows.
 */
export function NewsGuard({ news }: { readonly news: string }) {
  const tellOfNews = useRef(() => {})
  useLayoutEffect(() => {
    // The list is still here. When its page closes, nothing is news.
    tellOfNews.current()
    // The effect of the last news ends while all is still in its place.
    return news === "" ? undefined : () => void (tellOfNews.current = catchMoves())
  }, [news])
  return null
}
