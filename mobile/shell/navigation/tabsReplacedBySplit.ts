// A window that grows wide enough for the split workspace shows that in place of the main tabs. One that becomes narrow
// again returns to them, but only if it came from there.

let replaced = false

export const markTabsReplacedBySplit = (): void => {
  replaced = true
}

/** True once for each time that the tabs were replaced. */
export const consumeTabsReplacedBySplit = (): boolean => {
  const wasReplaced = replaced
  replaced = false
  return wasReplaced
}
