import { useState } from "react"
import { RefreshControl } from "react-native"
import { useUniwindTheme } from "../appearance/appearance"

interface RefreshLook {
  readonly color: string
  /** How far down the refresh indicator appears: below what floats over the list. */
  readonly top: number
}

/** Gives a list its `refreshControl`. Browsers have no such gesture, and their screens refresh by themselves. */
export const usePullToRefresh = (refresh: () => Promise<unknown>, look?: RefreshLook) => {
  const colours = useUniwindTheme()
  const [isRefreshing, setIsRefreshing] = useState(false)
  const onRefresh = () => {
    setIsRefreshing(true)
    void refresh().finally(() => setIsRefreshing(false))
  }
  return (
    <RefreshControl
      refreshing={isRefreshing}
      onRefresh={onRefresh}
      tintColor={look?.color ?? colours["--color-icon-muted"]}
      colors={[look?.color ?? colours["--color-icon"]]}
      {...(look && { progressViewOffset: look.top })}
    />
  )
}
