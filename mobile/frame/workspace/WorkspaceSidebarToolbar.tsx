import { usePageTitle } from "../../theme/navigation/usePageTitle"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"

/** Over a page that has nothing to say in a header: without it, a list that was put away would not come back. */
export function WorkspaceSidebarToolbar({ pageTitle }: { readonly pageTitle: string }) {
  usePageTitle(pageTitle)
  return <AndroidScreenHeader title="" />
}
