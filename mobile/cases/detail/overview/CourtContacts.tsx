import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { Pressable, View } from "react-native"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"
import { withWholeReferences } from "../../../theme/text/wholeReferences"
import { SectionHeading } from "../../../theme/views/SectionHeading"
import { phoneDialUrl } from "../../rules/phoneDial"
import { call } from "./call"

type Contact = VeskoraCaseOverview["courtContacts"][number]

function ContactRow({ name, phone, roleLabel }: Contact) {
  const [initial = "法"] = name.trim()
  const detail = [roleLabel.trim(), phone.trim()].filter(Boolean).join(" · ")
  return (
    <View className="min-h-16 flex-row items-center gap-3 border-b border-separator py-2.5">
      <View className="h-10 w-10 items-center justify-center rounded-full bg-subtle-strong">
        <AppText
          allowFontScaling={false}
          className="font-orvel-semibold text-[16px] text-foreground-secondary"
        >
          {initial}
        </AppText>
      </View>
      <View className="min-w-0 flex-1 gap-0.5">
        <AppText numberOfLines={1} className="font-orvel-medium text-base">
          {name}
        </AppText>
        {detail !== "" && (
          <AppText className="text-sm tabular-nums text-foreground-muted">
            {withWholeReferences(detail)}
          </AppText>
        )}
      </View>
      {phoneDialUrl(phone) !== null && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`拨打 ${name}`}
          onPress={() => void call(phone)}
          className="min-h-11 flex-row items-center gap-1.5 rounded-full bg-subtle px-4 active:opacity-60"
        >
          <SymbolView name="phone" size={15} tintColorClassName="accent-icon" />
          <AppText className="font-orvel-medium text-sm">拨打</AppText>
        </Pressable>
      )}
    </View>
  )
}

export function CourtContacts({ contacts }: { readonly contacts: ReadonlyArray<Contact> }) {
  if (contacts.length === 0) return null
  return (
    <View>
      <SectionHeading className="mt-7" title="法院联系人" />
      {contacts.map((contact) => (
        <ContactRow key={contact.id} {...contact} />
      ))}
    </View>
  )
}
