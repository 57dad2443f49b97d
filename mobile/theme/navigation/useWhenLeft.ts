import { NavigationContext } from "@react-navigation/native"
import { use, useEffect, useEffectEvent } from "react"

/** Calls when another screen comes over the one that this stands on. */
export const useWhenLeft = (listener: () => void): void => {
  const navigation = use(NavigationContext)
  const onLeft = useEffectEvent(listener)
  useEffect(() => navigation?.addListener("blur", () => onLeft()), [navigation])
}
