/** One release of the browser app, as the server of the app names the one that it serves now. */
export interface AppRelease {
  readonly id: string
  /** When the release was made, as an ISO date. */
  readonly createdAt: string
}

export const APP_RELEASE_PATH = "/app/release"

/** The name of the element in which a page says which release it belongs to: its id, a blank, and its date. */
export const APP_RELEASE_ELEMENT = "app-release"
