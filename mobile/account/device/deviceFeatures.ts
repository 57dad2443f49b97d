/** What computers may send to this app. To a phone that does not name them they send the plain form, or nothing. */
export const DEVICE_FEATURES: ReadonlyArray<string> = [
  /** Cards, charts and drawings in replies. */
  "rich-blocks-v1",
  /** Conversations that begin on the phone and go on at the computer. */
  "conv-sync-v2"
]
