import { View } from "react-native"
import { BrandMark } from "../brand/BrandMark"
import { getCompactBrandHeaderOptions } from "../brand/compactBrandHeader"
import { LoadingScreen } from "../brand/LoadingScreen"
import { OrvelWordmark } from "../brand/OrvelWordmark"
import { VeskoraWordmark } from "../brand/VeskoraWordmark"
import { appBlurTargetRef } from "../glass/blurTarget"
import { GlassSurface } from "../glass/GlassSurface"
import {
  NATIVE_LIQUID_GLASS_SUPPORTED,
  NATIVE_MAIL_SEARCH_TOOLBAR_CONTENT_INSET,
  NATIVE_MAIL_SEARCH_TOOLBAR_SUPPORTED
} from "../glass/nativeGlass"
import { AppText } from "../text/AppText"

export function BrandSection() {
  return (
    <View className="gap-6">
      <View className="flex-row flex-wrap items-center gap-6">
        <OrvelWordmark height={44} colorClassName="accent-icon" />
        <VeskoraWordmark height={44} accentDot />
        <VeskoraWordmark height={20} />
      </View>
      <BrandMark />
      <BrandMark compact stageLabel="Preview" />
      <View className="h-14 justify-center border-b border-header-border bg-header px-4">
        {getCompactBrandHeaderOptions().headerTitle()}
      </View>
      <View className="h-72 overflow-hidden rounded-3xl border border-border">
        <LoadingScreen message="正在打开会话…" messagePlacement="above-spinner" />
      </View>
      <View className="overflow-hidden rounded-3xl bg-card p-4">
        <AppText className="text-base">
          玻璃下面的文字会变得模糊。原告主张被告支付经济补偿金人民币 128,600.50 元，并承担本案全部诉讼费用。
          证据目录共十二份，其中三份尚未核对原件，应当在开庭前补齐。
        </AppText>
        <GlassSurface
          blurTarget={appBlurTargetRef}
          style={{ position: "absolute", top: 20, left: 24, padding: 16 }}
        >
          <AppText className="font-orvel-medium text-sm">玻璃表面</AppText>
        </GlassSurface>
        <GlassSurface
          chrome="none"
          fallbackColor="#2563EB"
          style={{ position: "absolute", right: 24, bottom: 16, padding: 16, borderRadius: 12 }}
        >
          <AppText className="font-orvel-medium text-sm text-white">指定底色</AppText>
        </GlassSurface>
      </View>
      <AppText className="text-sm text-foreground-muted">
        {`系统自带的玻璃页头：${NATIVE_LIQUID_GLASS_SUPPORTED ? "有" : "无"}；搜索栏：${
          NATIVE_MAIL_SEARCH_TOOLBAR_SUPPORTED ? `高 ${NATIVE_MAIL_SEARCH_TOOLBAR_CONTENT_INSET}` : "无"
        }`}
      </AppText>
    </View>
  )
}
