import { useEffect, useRef } from "react"
import { useIsSeen } from "./useIsSeen"
import type * as Native from "./usePageTitle"

const APP = "梧岚"

interface Named {
  /** Empty while it is not seen. */
  readonly current: string
}

/** In the order in which they came. The last one that is seen counts: a conversation comes after its list. */
let named: ReadonlyArray<Named> = []

/** Later, because the title belongs to the history's newest entry, and a screen is drawn before it has one. */
const show = () =>
  setTimeout(() => {
    const last = named.findLast(({ current }) => current !== "")
    document.title = last === undefined ? APP : `${last.current} · ${APP}`
  }, 0)

export const usePageTitle: typeof Native.usePageTitle = (title) => {
  const seen = useIsSeen() ? title : ""
  const own = useRef("")
  useEffect(() => {
    named = [...named, own]
    return () => {
      named = named.filter((each) => each !== own)
      show()
    }
  }, [])
  useEffect(() => {
    own.current = seen
    show()
  }, [seen])
}
