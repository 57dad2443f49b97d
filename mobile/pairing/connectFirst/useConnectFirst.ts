import { useAccountSession } from "../../account/accountSession"
import { useWorkspaceState } from "../../connection/computers/environments"
import { choose, usePreferences } from "../../persistence/preferences/preferencesState"
import {
  connectFirstPhoneLabel,
  connectFirstPreferences,
  shouldShowConnectFirst,
  withConnectFirstOptOut
} from "./connectFirst"

/** Whether the user is asked to pair a computer before anything else. */
export const useConnectFirst = () => {
  const session = useAccountSession()
  const user = session.phase === "signedIn" ? session.user : null
  const { hasConnections, isLoadingConnections } = useWorkspaceState().state
  const preferences = usePreferences(connectFirstPreferences)
  const optOutAccounts = preferences?.connectOnboardingOptOutAccounts
  return {
    visible: shouldShowConnectFirst({
      userId: user?.id ?? null,
      connectionsReady: !isLoadingConnections,
      hasConnections,
      preferencesReady: preferences !== null,
      optOutAccounts
    }),
    skip: () => {
      if (user === null) return
      choose(connectFirstPreferences, {
        connectOnboardingOptOutAccounts: withConnectFirstOptOut(optOutAccounts, user.id)
      })
    },
    phoneLabel: user === null ? "" : connectFirstPhoneLabel(user.phone)
  }
}
