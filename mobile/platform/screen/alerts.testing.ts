import type { ShowAlert } from "./alerts"

/** What the test's user has been told and asked, oldest first. */
export const shownAlerts: Array<Parameters<ShowAlert>> = []

export const showAlert: ShowAlert = (...alert) => void shownAlerts.push(alert)
