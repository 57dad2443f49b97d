import { useEffect, useEffectEvent, useState } from "react"
import type * as Native from "./webDocument"

/** Elements that load more by themselves, or change where links lead. */
const UNWANTED = "script, iframe, frame, object, embed, base, form, meta[http-equiv]"

/** No script of the page runs, not even one that stands in a button. */
const WITHOUT_SCRIPTS = `<meta http-equiv="content-security-policy" content="script-src 'none'">`

/** The page as text for a frame. Its relative links count from where it came from. */
const framed = (html: string, url: string, textScale: number): string => {
  const page = new DOMParser().parseFromString(html, "text/html")
  for (const element of page.querySelectorAll(UNWANTED)) element.remove()
  const base = page.createElement("base")
  base.href = url
  page.head.prepend(base)
  page.documentElement.style.zoom = `${textScale}`
  return `<!doctype html>${WITHOUT_SCRIPTS}${page.documentElement.outerHTML}`
}

const withoutFragment = (url: string) => url.replace(/#.*/s, "")

interface Page {
  readonly url: string
  readonly html: string
}

/**
 * The page is fetched and set into a frame, because a server may forbid to be framed. The frame shares our origin only so that
 * presses on its links can be heard. Safari tells nobody of them in a frame that may not run scripts.
 */
export const WebDocument: typeof Native.WebDocument = ({
  mayShow,
  onFailure,
  onLeave,
  onProgress,
  onShown,
  textScale,
  url
}) => {
  const [address, setAddress] = useState(url)
  const [page, setPage] = useState<Page | null>(null)

  const begin = useEffectEvent(() => onProgress(0.05))
  const fail = useEffectEvent(onFailure)
  const end = useEffectEvent(async (response: Response, isWanted: () => boolean) => {
    if (!response.ok) return onFailure(response.status)
    if (!mayShow(response.url)) return onFailure(undefined)
    onProgress(0.5)
    const html = await response.text()
    if (!isWanted()) return
    setPage({ url: address, html: framed(html, response.url, textScale) })
    onProgress(0)
    onShown(address)
  })

  useEffect(() => {
    const leaving = new AbortController()
    begin()
    fetch(address, {
      cache: "no-store",
      credentials: "omit",
      referrerPolicy: "no-referrer",
      signal: leaving.signal
    })
      .then((response) => end(response, () => !leaving.signal.aborted))
      .catch(() => {
        // The browser's own words for this are English, and say nothing.
        if (!leaving.signal.aborted) fail(undefined)
      })
    return () => leaving.abort()
  }, [address])

  const makeAtHome = (frame: HTMLIFrameElement) => {
    const shown = frame.contentDocument
    if (shown === null) return
    // A page that can be light or dark asks the browser, which does not know what the user chose here.
    const { documentElement: root } = shown
    if (getComputedStyle(root).colorScheme.includes("dark")) {
      root.style.colorScheme = document.documentElement.style.colorScheme
    }
    shown.addEventListener("click", (event) => {
      // `instanceof Element` is false for elements of another frame.
      const link = (event.target as Element).closest?.<HTMLAnchorElement>("a[href]")
      if (!link) return
      event.preventDefault()
      const next = link.href
      if (!mayShow(next)) onLeave(next)
      else if (withoutFragment(next) !== withoutFragment(address)) setAddress(next)
      else shown.getElementById(decodeURIComponent(link.hash.slice(1)))?.scrollIntoView()
    })
  }

  return page === null ? null : (
    <iframe
      key={page.url}
      title="网页"
      // oxlint-disable-next-line react/iframe-missing-sandbox -- the page's policy lets no script run
      sandbox="allow-same-origin allow-scripts"
      srcDoc={page.html}
      onLoad={(event) => makeAtHome(event.currentTarget)}
      style={{ flex: 1, border: 0, width: "100%", backgroundColor: "transparent" }}
    />
  )
}
