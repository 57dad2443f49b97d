import { registerRootComponent } from "expo"
import { drawAtOnce } from "./platform/drawAtOnce"
import { Start } from "./start/Start"

drawAtOnce(() => registerRootComponent(Start))
