import { registerRootComponent } from "expo"
import { startAlone } from "./platform/device/otherWindows"
import { drawAtOnce } from "./platform/screen/drawAtOnce"
import { splashScreen } from "./platform/screen/splashScreen"
import { firstPicture } from "./start/firstPicture"
import { Start } from "./start/Start"

startAlone(() => {
  // The splash screen stays until the app itself has something to show.
  if (firstPicture.current() === null) splashScreen.keep().catch(() => undefined)

  drawAtOnce(() => registerRootComponent(Start))
})
