/** What a screen reader learns of a button that is one of several choices. Browsers know none that is selected. */
export const chosenState = (isChosen: boolean) => ({
  accessibilityState: { selected: isChosen },
  "aria-pressed": isChosen
})
