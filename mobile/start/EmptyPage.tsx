import "../global.css"
import { Text } from "react-native"

/** A line of text drawn by the same libraries: what the app's own start is measured against. */
export function Start() {
  return <Text>梧岚</Text>
}
