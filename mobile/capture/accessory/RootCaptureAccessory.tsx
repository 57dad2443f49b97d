import { useAtomValue } from "@effect/atom-react/Hooks"
import { useWindowDimensions, View } from "react-native"
import { CAPSULE_HEIGHT, capsulePlace, captureSlotAtom } from "../../frame/capture/capsulePlace"
import { useWindowRail } from "../../frame/useShellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { OverlayPortal } from "../../theme/overlays/OverlayPortal"
import { CaptureAccessory } from "./CaptureAccessory"

/** The capsule over all screens, wherever the one on view has room for it. */
export default function RootCaptureAccessory() {
  const { width } = useWindowDimensions()
  const place = capsulePlace(useAtomValue(captureSlotAtom), width, useSafeAreaInsets(), useWindowRail())
  return (
    <OverlayPortal>
      <View pointerEvents="box-none" className="absolute" style={[place, { height: CAPSULE_HEIGHT }]}>
        <CaptureAccessory growsUp={"bottom" in place} />
      </View>
    </OverlayPortal>
  )
}
