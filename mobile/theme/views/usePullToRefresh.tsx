import { useState } from "react"
import { RefreshControl } from "react-native"
import { useUniwindTheme } from "../appearance"

/** For the `refreshControl` of a list. Browsers have no such gesture: what is shown there is asked for by itself. */
export const usePullToRefresh = (refresh: () => Promise<unknown>) => {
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
      tintColor={colours["--color-icon-muted"]}
      colors={[colours["--color-icon"]]}
    />
  )
}
