/**
 * Does something once the press that caused it has reached its button. Here a press leaves the focus where it is, so
 * nothing has to wait.
 */
export const afterPress = (act: () => void): void => act()
