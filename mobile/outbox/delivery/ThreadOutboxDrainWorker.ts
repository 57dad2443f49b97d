import { useEffect } from "react"
import { drainOutbox } from "./drainOutbox"

export default function ThreadOutboxDrainWorker() {
  useEffect(drainOutbox, [])
  return null
}
