import { useEffect, useRef } from "react"
import { showWindowTitle } from "../../platform/screen/windowTitle"
import { useIsSeen } from "./useIsSeen"

interface Named {
  /** The title of a page. Empty while the page is not seen. */
  readonly current: string
}

/**
 * The titles of all open pages, oldest first. The last page that is seen gives the window its name: a conversation comes after
 * its list.
 */
let named: ReadonlyArray<Named> = []

/** The name of what is on the screen. Empty where that has none. */
export const pageTitle = (): string => named.findLast(({ current }) => current !== "")?.current ?? ""

/** Names what is on the screen, for as long as it is there. */
export const usePageTitle = (title: string): void => {
  const seen = useIsSeen() ? title : ""
  const own = useRef("")
  useEffect(() => {
    named = [...named, own]
    return () => {
      named = named.filter((each) => each !== own)
      showWindowTitle(pageTitle)
    }
  }, [])
  useEffect(() => {
    own.current = seen
    showWindowTitle(pageTitle)
  }, [seen])
}
