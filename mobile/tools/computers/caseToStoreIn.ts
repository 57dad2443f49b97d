/**
 * The case that keeps what a computer is given or makes: the one with the latest activity, which comes first, until one
 * is chosen. A chosen one that this computer does not have gives way to none, or the papers of one client would end up
 * with another.
 */
export const caseToStoreIn = <Entry extends { readonly projectId: string }>(
  entries: ReadonlyArray<Entry>,
  chosenId: string | null
): Entry | null =>
  (chosenId === null ? entries[0] : entries.find(({ projectId }) => projectId === chosenId)) ?? null
