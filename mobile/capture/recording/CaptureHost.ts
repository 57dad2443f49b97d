import { useEffect } from "react"
import { hostCapture } from "./hostCapture"

export default function CaptureHost() {
  useEffect(hostCapture, [])
  return null
}
