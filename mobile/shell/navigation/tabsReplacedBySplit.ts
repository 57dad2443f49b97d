// For a window that shows the split workspace in place of the main tabs while it is wide. When it becomes narrow again it
// returns to the tabs, but only if it came from there.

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
