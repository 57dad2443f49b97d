import { useIsFocused } from "@react-navigation/native"
import { useEffect } from "react"
import { claimCaptureSlot, type CaptureSlot } from "./capsulePlace"

const useSlot = (slot: CaptureSlot) => {
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? claimCaptureSlot(slot) : undefined), [isFocused, slot])
}

/** Placed on the main tabs, this moves the capsule of a spoken note to where it covers nothing that is needed. */
export function TabsCaptureAccessory({ isOnChats }: { readonly isOnChats: boolean }) {
  useSlot(isOnChats ? "chats" : "tabs")
  return null
}

/** Placed on the screen of a case, this moves the capsule beside the steward's button. */
export function CaseCaptureAccessory() {
  useSlot("case")
  return null
}
