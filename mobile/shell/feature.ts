import type { Feature } from "../theme/navigation/feature"

export const shell: Feature<{ MainTabs: { readonly tab?: string } | undefined; NotFound: undefined }> = {
  routes: {
    // Its screen comes with the app: React shows what stands in for a lazy one at least 300 ms.
    MainTabs: { path: "", query: ["tab"] },
    NotFound: { path: "*", screen: () => import("./NotFoundScreen") }
  },
  cleaners: [() => import("../start/firstPictureCleaner")]
}
