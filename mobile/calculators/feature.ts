import type { Feature } from "../theme/navigation/feature"

export const calculators: Feature<{
  Calculator: undefined
  CalculatorScene: { readonly scene: string }
  CalculatorResult: { readonly scene: string }
}> = {
  routes: {
    Calculator: {
      path: "tools/calculator",
      title: "计算器",
      tab: "tools",
      screen: () => import("./screens/CalculatorListRouteScreen")
    },
    CalculatorScene: {
      path: "tools/calculator/:scene",
      title: "计算器",
      tab: "tools",
      screen: () => import("./screens/CalculatorSceneRouteScreen")
    },
    CalculatorResult: {
      path: "tools/calculator/:scene/result",
      title: "计算结果",
      tab: "tools",
      screen: () => import("./screens/CalculatorResultRouteScreen")
    }
  }
}
