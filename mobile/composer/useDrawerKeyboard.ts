import { useNavigation } from "@react-navigation/native"
import { type RefObject, useEffect, useEffectEvent, useRef } from "react"
import { useWorkspaceDrawer } from "../frame/workspace/workspaceDrawer"
import type { ComposerEditorHandle } from "./editor/ComposerEditor"

/** The drawer slides shut meanwhile. */
const FOCUS_AFTER_MS = 120

/** Calls `onChange` whenever `version` changes, but not on the first render. */
const useChange = (version: number, onChange: () => (() => void) | undefined) => {
  const last = useRef(version)
  const change = useEffectEvent(onChange)
  useEffect(() => {
    if (last.current === version) return undefined
    last.current = version
    return change()
  }, [version])
}

/** A drawer that opens takes the keyboard from the field, and one that leads to the field gives it back. */
export const useDrawerKeyboard = (field: RefObject<ComposerEditorHandle | null>): void => {
  const { focusVersion, openVersion } = useWorkspaceDrawer()
  const navigation = useNavigation()
  useChange(openVersion, () => {
    field.current?.blur()
    return undefined
  })
  useChange(focusVersion, () => {
    const timer = setTimeout(() => {
      // Below another screen there may be a second field.
      if (navigation.isFocused()) field.current?.focusAtEnd()
    }, FOCUS_AFTER_MS)
    return () => clearTimeout(timer)
  })
}
