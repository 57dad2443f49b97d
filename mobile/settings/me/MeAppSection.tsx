import { useNavigation } from "@react-navigation/native"
import { Keyboard } from "react-native"
import { SectionHeading } from "../../theme/views/SectionHeading"
import { formatStorageBytes } from "../storage/formatStorageBytes"
import { useStorageSummaries } from "../storage/useStorageSummaries"
import { useSettingsPages } from "../useSettingsPages"
import { MeFlatGroup, MeFlatRow } from "./MeRows"
import { MeVersionRow } from "./MeVersionRow"

export function MeAppSection() {
  const navigation = useNavigation()
  const openPage = useSettingsPages()
  const { totalBytes } = useStorageSummaries()
  return (
    <>
      <SectionHeading className="mt-8" title="应用" />
      <MeFlatGroup>
        <MeFlatRow
          icon="internaldrive"
          title="本地存储"
          value={totalBytes === null ? null : formatStorageBytes(totalBytes)}
          showChevron
          onPress={() => openPage("SettingsClientStorage")}
        />
        <MeVersionRow />
        <MeFlatRow
          icon="doc.text.legal"
          title="法律信息"
          showChevron
          onPress={() => {
            Keyboard.dismiss()
            navigation.navigate("SettingsLegal")
          }}
        />
      </MeFlatGroup>
    </>
  )
}
