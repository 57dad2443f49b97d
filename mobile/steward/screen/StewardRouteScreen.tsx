import { STEWARD_SAMPLES } from "@quarnix/shared/steward-samples/stewardSamples"
import { useState } from "react"
import { View } from "react-native"
import { useBackInstead } from "../../theme/navigation/useBackInstead"
import { useGoBack } from "../../theme/navigation/useGoBack"
import { usePageTitle } from "../../theme/navigation/usePageTitle"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { StewardLook } from "../../theme/steward/StewardLook"
import { STEWARD_CONTENT_TOP_GAP, useStewardHeaderBottom } from "../look/headerLayout"
import { StewardSky } from "../look/StewardSky"
import { StewardShowcaseView } from "../showcase/StewardShowcaseView"
import { StewardHeader } from "./StewardHeader"
import { StewardScreen } from "./StewardScreen"

const isOn = (value: string | null) => value === "1" || value === "true"

function Showcase({ onClose }: { readonly onClose: () => void }) {
  const topPadding = useStewardHeaderBottom() + STEWARD_CONTENT_TOP_GAP
  return (
    <>
      <StewardHeader
        activeTab="chat"
        caseTitle="全卡图鉴"
        caseSubtitle={`${STEWARD_SAMPLES.length} 类卡片与对应提问 · 本地演示`}
        onLeftPress={onClose}
        onSelectTab={onClose}
      />
      <StewardShowcaseView topPadding={topPadding} onClose={onClose} />
    </>
  )
}

/** The lawyer's steward: what it says, brings, does and has done. */
export default function StewardRouteScreen() {
  const given = useRouteText("Steward")
  const goBack = useGoBack()
  const asked = isOn(given("showcase"))
  const [showcase, setShowcase] = useState({ asked, isOpen: asked })
  if (showcase.asked !== asked) setShowcase({ asked, isOpen: asked })
  const closeShowcase = () => (asked ? goBack() : setShowcase({ asked, isOpen: false }))
  // Going back from the samples closes them if they were opened from the steward.
  useBackInstead(showcase.isOpen && !asked, closeShowcase)
  const place = {
    environmentId: given("environmentId"),
    projectId: given("projectId"),
    projectTitle: given("projectTitle")
  }
  usePageTitle(place.projectTitle ?? "律师助理")
  return (
    <StewardLook>
      <View className="flex-1 overflow-hidden">
        <StewardSky />
        {showcase.isOpen && <Showcase onClose={closeShowcase} />}
        {/* Hidden rather than unmounted behind the samples. A link to the samples alone never mounts it. */}
        {!asked && (
          <View className="flex-1" style={{ display: showcase.isOpen ? "none" : "flex" }}>
            <StewardScreen
              key={JSON.stringify(place)}
              {...place}
              onOpenShowcase={() => setShowcase({ asked, isOpen: true })}
            />
          </View>
        )}
      </View>
    </StewardLook>
  )
}
