import "../global.css"
import { type ComponentType, useEffect, useState, useSyncExternalStore } from "react"
import { StyleSheet, View } from "react-native"
import { firstPicture } from "./firstPicture"
import { FirstScreenPicture } from "./FirstScreenPicture"

/** The database is loaded only once the first picture is on the screen. */
const openDatabase = () =>
  import("../platform/storage/databases/clientDatabase").then(({ openClientDatabaseEarly }) =>
    openClientDatabaseEarly()
  )
const loadApp = () => import("../RootApp").then(({ RootApp }) => RootApp)

const afterPainting = (then: () => void) => requestAnimationFrame(() => setTimeout(then))

export function Start() {
  const picture = useSyncExternalStore(firstPicture.subscribe, firstPicture.current)
  const [App, setApp] = useState<ComponentType | null>(null)
  useEffect(() => {
    const load = () => {
      void openDatabase()
      void loadApp().then((loaded) => setApp(() => loaded))
    }
    if (firstPicture.current() === null) load()
    else afterPainting(load)
  }, [])
  return (
    <View style={styles.all}>
      {App && <App />}
      {picture && (
        // Hidden from screen readers, because nothing in the picture can be used yet.
        <View aria-hidden style={styles.over}>
          <FirstScreenPicture picture={picture} />
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  all: { flex: 1 },
  over: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0 }
})
