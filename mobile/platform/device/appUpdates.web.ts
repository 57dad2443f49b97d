import { APP_RELEASE_ELEMENT, APP_RELEASE_PATH, type AppRelease } from "@quarnix/contracts/account/appRelease"
import { makeListeners } from "@quarnix/shared/listeners"
import type { AppUpdates, UpdateActivity } from "./appUpdates"

/** A page belongs to the release that was served when it was opened. One from a bundler belongs to none. */
const [id = "", createdAt = ""] =
  document.querySelector<HTMLMetaElement>(`meta[name="${APP_RELEASE_ELEMENT}"]`)?.content.split(" ") ?? []

let activity: UpdateActivity = { isDownloading: false, isPending: false, progress: null }
const { subscribe, tell } = makeListeners()
const show = (next: UpdateActivity) => {
  activity = next
  tell()
}

const ask = async (address: string): Promise<Response> => {
  const response = await fetch(address, { cache: "no-cache" })
  if (!response.ok) throw new Error(`${address} was answered with ${response.status}`)
  return response
}

/** The scripts without which the next start would show nothing. The browser keeps them for it. */
const scriptsOf = (page: string): ReadonlyArray<string> =>
  [...new DOMParser().parseFromString(page, "text/html").querySelectorAll("script[src]")].map(
    (script) => script.getAttribute("src") ?? ""
  )

const download = async () => {
  const scripts = scriptsOf(await (await ask("/")).text())
  for (const [done, script] of scripts.entries()) {
    show({ isDownloading: true, isPending: false, progress: done / scripts.length })
    const response = await fetch(script)
    if (!response.ok) throw new Error(`A script of the new release was answered with ${response.status}`)
    await response.arrayBuffer()
  }
}

export const appUpdates: AppUpdates = {
  isEnabled: id !== "",
  running: { id, createdAt: createdAt === "" ? null : new Date(createdAt), isEmbedded: false },
  check: async () => {
    const served = (await (await ask(APP_RELEASE_PATH)).json()) as AppRelease
    return served.id !== id
  },
  download: async () => {
    show({ isDownloading: true, isPending: false, progress: null })
    try {
      await download()
    } catch (error) {
      show({ isDownloading: false, isPending: false, progress: null })
      throw error
    }
    show({ isDownloading: false, isPending: true, progress: null })
    return true
  },
  restart: async (isWanted) => {
    // Asks first: if the server did not answer, reloading would replace the app with the browser's error page.
    await ask("/")
    if (!isWanted()) return
    window.location.reload()
    return new Promise<never>(() => {})
  },
  activity: () => activity,
  subscribe
}
