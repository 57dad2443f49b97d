/** The calculators work without a network. A browser fetches each screen, so it does that while there is one. */
export const loadScreensAhead = (): void => {
  for (const load of [
    () => import("./CalculatorSceneRouteScreen"),
    () => import("./CalculatorResultRouteScreen")
  ]) {
    // Opening the screen tries again, and shows a failure.
    load().catch(() => undefined)
  }
}
