/** Tells screen readers whether a button is the chosen one of several. In browsers, a button can be "pressed", not "selected". */
export const chosenState = (isChosen: boolean) => ({
  accessibilityState: { selected: isChosen },
  "aria-pressed": isChosen
})
