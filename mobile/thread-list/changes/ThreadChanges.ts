import { useEffect } from "react"
import { sendThreadChanges } from "./sendThreadChanges"

export default function ThreadChanges() {
  useEffect(sendThreadChanges, [])
  return null
}
