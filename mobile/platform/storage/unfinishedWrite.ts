/** The kinds of writes that can be noted. Each has a place of its own, and one note at a time. */
export type Unfinished = "decisions" | "preferences"

/**
 * Notes a write that is under way, so that the next start can finish it: reloading the page in a browser cuts the write off. A
 * phone lets the app write to the end.
 */
export interface UnfinishedWrite {
  readonly read: (what: Unfinished) => string | null
  /** The note is stored once this returns. Pass null when the write itself is finished. */
  readonly note: (what: Unfinished, text: string | null) => void
}

export const unfinishedWrite: UnfinishedWrite = { read: () => null, note: () => undefined }
