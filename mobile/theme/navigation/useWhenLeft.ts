import { NavigationContext } from "@react-navigation/native"
import { use, useEffect, useEffectEvent } from "react"
import { SelectedTabContext } from "./useIsSeen"

/** Calls the listener when another screen or another main tab covers the one that this is used in. */
export const useWhenLeft = (listener: () => void): void => {
  const navigation = use(NavigationContext)
  const isSelected = use(SelectedTabContext)
  const onLeft = useEffectEvent(listener)
  useEffect(() => navigation?.addListener("blur", () => onLeft()), [navigation])
  useEffect(() => {
    if (!isSelected) onLeft()
  }, [isSelected])
}
