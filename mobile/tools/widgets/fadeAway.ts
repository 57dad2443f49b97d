import { FadeOut } from "react-native-reanimated"

export const fadeAway = FadeOut.duration(200)
