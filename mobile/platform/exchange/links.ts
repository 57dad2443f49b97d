import * as Linking from "expo-linking"
import { appState } from "../device/appState"
import { steppingAside } from "../device/foregroundHandoff"
import { safeLink } from "./safeLink"

export interface Links {
  /** The address of the app's own first screen. */
  readonly home: () => string
  /** The link that started the app, if one did. */
  readonly initial: () => Promise<string | null>
  /** Makes the next sign-in begin at the first screen, and not where the last user was. */
  readonly forgetPlace: () => void
  /** Calls the listener with each link that reaches the running app, until the returned function is called. */
  readonly subscribe: (listener: (url: string) => void) => () => void
  /** Whether a link has brought the user to the app since she last left it. */
  readonly hasBroughtUser: () => boolean
  /** Hands a web page, a mail address or a telephone number to the system. Rejects all other links. */
  readonly open: (url: string) => Promise<void>
  /** The page of the settings where the user grants this app what it asks for. A browser rejects, and says where it is. */
  readonly openAppSettings: () => Promise<void>
}

/** The system keeps a link until the next one, and would start the app with it again and again. */
let isFollowed = false
appState.subscribe((state) => {
  if (state === "background" && isFollowed) Linking.clearInitialURL()
})

export const links: Links = {
  // The library's `createURL` throws where an update's description has no scheme, and the app would not start.
  home: () => "veskora://",
  // `getInitialURL` would give the same link again after a restart, to another account too.
  initial: async () => {
    isFollowed = true
    return Linking.getLinkingURL()
  },
  forgetPlace: () => Linking.clearInitialURL(),
  subscribe: (listener) => {
    const subscription = Linking.addEventListener("url", ({ url }) => listener(url))
    return () => subscription.remove()
  },
  hasBroughtUser: () => Linking.getLinkingURL() !== null,
  open: async (url) => {
    const link = safeLink(url)
    await steppingAside(() => Linking.openURL(link))
  },
  openAppSettings: () => steppingAside(Linking.openSettings)
}
