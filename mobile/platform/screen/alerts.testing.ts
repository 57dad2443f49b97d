import type { ShowAlert } from "./alertQueue"

/** What the test's user has been told and asked, oldest first. */
export const shownAlerts: Array<Parameters<ShowAlert>> = []

export const showAlert: ShowAlert = (...alert) => void shownAlerts.push(alert)

/** Presses a button of the last alert. */
export const pressInAlert = (label: string): void =>
  shownAlerts.at(-1)![2]!.find(({ text }) => text === label)!.onPress!()
