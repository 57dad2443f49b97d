import { usePageTitle } from "../../theme/navigation/usePageTitle"
import { AndroidScreenHeader } from "../../theme/views/ScreenHeader"

/** The header of a page that needs no title. It has the button that brings back a hidden list. */
export function WorkspaceSidebarToolbar({ pageTitle }: { readonly pageTitle: string }) {
  usePageTitle(pageTitle)
  return <AndroidScreenHeader title="" />
}
