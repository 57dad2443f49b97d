import { NavigationContext } from "@react-navigation/native"
import { use, useEffect, useEffectEvent } from "react"

/** Calls the listener when another screen covers the one that this is used in. */
export const useWhenLeft = (listener: () => void): void => {
  const navigation = use(NavigationContext)
  const onLeft = useEffectEvent(listener)
  useEffect(() => navigation?.addListener("blur", () => onLeft()), [navigation])
}
