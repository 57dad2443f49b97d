import { useIsFocused } from "@react-navigation/native"
import { useEffect } from "react"
import { Keyboard, Pressable } from "react-native"
import { useAccountSession } from "../account/accountSession"
import { askToSignOut } from "../account/askToSignOut"
import { isSomethingLeft } from "../pairing/isSomethingLeft"
import { AppText } from "../theme/text/AppText"
import { useNow } from "../theme/time/useNow"
import { MeAppearanceSection } from "./me/MeAppearanceSection"
import { MeAppSection } from "./me/MeAppSection"
import { MeComputersSection } from "./me/MeComputersSection"
import { MeConversationSection } from "./me/MeConversationSection"
import { MeNotesSection } from "./me/MeNotesSection"
import { MeProfileHeader } from "./me/MeProfileHeader"
import { SettingsPage } from "./SettingsPage"

function MeLogoutButton() {
  const { phase } = useAccountSession()
  if (phase !== "signedIn") return null
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() => askToSignOut(isSomethingLeft())}
      className="mt-8 min-h-12 items-center justify-center rounded-full border border-border-subtle bg-card px-5 active:bg-subtle"
    >
      <AppText className="font-orvel-bold text-base text-danger-foreground">退出登录</AppText>
    </Pressable>
  )
}

/** The user's own page: the account, the computers, and all that can be set. */
export default function SettingsRouteScreen() {
  const isFocused = useIsFocused()
  const nowMs = useNow(isFocused)
  useEffect(() => {
    if (isFocused) Keyboard.dismiss()
  }, [isFocused])
  return (
    <SettingsPage title="我的">
      <MeProfileHeader />
      <MeNotesSection nowMs={nowMs} />
      <MeComputersSection nowMs={nowMs} />
      <MeAppearanceSection />
      <MeConversationSection nowMs={nowMs} />
      <MeAppSection />
      <MeLogoutButton />
    </SettingsPage>
  )
}
