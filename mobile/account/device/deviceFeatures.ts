/**
 * What computers may send to this app, and whether it can deal with it yet. Set one to true with the change that brings
 * it: computers that hear of a feature no longer send the plain form.
 */
const CAN_DEAL_WITH = {
  /** Cards, charts and drawings in replies. */
  "rich-blocks-v1": true,
  /** Conversations that begin on the phone and go on at the computer. */
  "conv-sync-v2": false
}

export const DEVICE_FEATURES: ReadonlyArray<string> = Object.entries(CAN_DEAL_WITH)
  .filter(([, isReady]) => isReady)
  .map(([feature]) => feature)
