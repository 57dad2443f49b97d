import { useNavigation } from "@react-navigation/native"
import { Keyboard } from "react-native"
import { appVersion } from "../../platform/device/appVersion"
import { buildSetting } from "../../platform/device/buildSettings"
import { formatStorageBytes } from "../storage/formatStorageBytes"
import { useStorageSummaries } from "../storage/useStorageSummaries"
import { useSettingsPages } from "../useSettingsPages"
import { MeFlatGroup, MeFlatRow, MeSectionHeading } from "./MeRows"

const versionLabel = (version = "0.0.0", variant = "production"): string =>
  variant === "production" || variant === ""
    ? version
    : `${version} · ${variant.charAt(0).toUpperCase()}${variant.slice(1)}`

export function MeAppSection() {
  const navigation = useNavigation()
  const openPage = useSettingsPages()
  const { totalBytes } = useStorageSummaries()
  return (
    <>
      <MeSectionHeading title="应用" />
      <MeFlatGroup>
        <MeFlatRow
          first
          icon="internaldrive"
          title="本地存储"
          value={totalBytes === null ? null : formatStorageBytes(totalBytes)}
          showChevron
          onPress={() => openPage("SettingsClientStorage")}
        />
        <MeFlatRow
          icon="info.circle"
          title={`版本 ${versionLabel(appVersion(), buildSetting("appVariant"))}`}
        />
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
