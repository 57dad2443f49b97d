/** Nothing here needs a network, so neither may the way from one screen to the next, which a browser loads. */
export const loadScreensAhead = (): void => {
  for (const load of [
    () => import("./CalculatorSceneRouteScreen"),
    () => import("./CalculatorResultRouteScreen")
  ]) {
    // Whoever opens the screen tries again, and is told.
    load().catch(() => undefined)
  }
}
