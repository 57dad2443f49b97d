import { registerRootComponent } from "expo"
import { drawAtOnce } from "./platform/screen/drawAtOnce"
import { Start } from "./start/Start"

drawAtOnce(() => registerRootComponent(Start))
