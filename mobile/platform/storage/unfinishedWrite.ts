/** Each has a place of its own. */
export type Unfinished = "decisions" | "preferences"

/**
 * What is being stored right now, for the next start to finish: a browser that loads the page anew ends it at once. A phone
 * lets the app write to the end.
 */
export interface UnfinishedWrite {
  readonly read: (what: Unfinished) => string | null
  /** Is there when it returns. Null once it is stored. */
  readonly note: (what: Unfinished, text: string | null) => void
}

export const unfinishedWrite: UnfinishedWrite = { read: () => null, note: () => undefined }
