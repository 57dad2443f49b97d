import { useEffect } from "react"
import { tellOfDismissed } from "./tellOfDismissed"

export default function DismissalTeller() {
  useEffect(tellOfDismissed, [])
  return null
}
