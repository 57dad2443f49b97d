import { useEffect } from "react"
import { drainOutbox } from "./drainOutbox"

export default function ThreadOutboxDrain() {
  useEffect(drainOutbox, [])
  return null
}
