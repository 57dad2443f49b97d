import { ScrollView } from "react-native"
import { links } from "../platform/exchange/links"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { AppText } from "../theme/text/AppText"
import { NEW_TASK_ROUTES, ROOT_ROUTES, type RouteTable, SETTINGS_ROUTES } from "./routes"

const Addresses = ({ below, routes }: { readonly below: string; readonly routes: RouteTable }) =>
  Object.entries(routes).map(([name, { path }]) =>
    path === undefined || path === "*" ? null : (
      <AppText key={name} accessibilityRole="link" {...{ href: `${links.home()}${below}${path}` }}>
        {name}
      </AppText>
    )
  )

/** A development page with every screen that a link can open. */
export default function RoutesPage() {
  const insets = useSafeAreaInsets()
  return (
    <ScrollView
      className="flex-1 bg-screen"
      contentContainerClassName="gap-2 p-4"
      contentContainerStyle={{ paddingTop: insets.top + 16 }}
    >
      <Addresses below="" routes={ROOT_ROUTES} />
      <Addresses below="settings/" routes={SETTINGS_ROUTES} />
      <Addresses below="new/" routes={NEW_TASK_ROUTES} />
    </ScrollView>
  )
}
