import { useIsFocused } from "@react-navigation/native"
import { useEffect } from "react"
import { claimCaptureSlot, type CaptureSlot } from "./capsulePlace"

const useSlot = (slot: CaptureSlot) => {
  const isFocused = useIsFocused()
  useEffect(() => (isFocused ? claimCaptureSlot(slot) : undefined), [isFocused, slot])
}

/** Stands on the main tabs, and keeps the capsule of a spoken note where it covers nothing that is needed. */
export function TabsCaptureAccessory({ isOnChats }: { readonly isOnChats: boolean }) {
  useSlot(isOnChats ? "chats" : "tabs")
  return null
}

/** Stands on a case, and keeps it beside the steward's button. */
export function CaseCaptureAccessory() {
  useSlot("case")
  return null
}
