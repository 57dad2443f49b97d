import * as Atom from "effect/reactivity/Atom"
import { createMobilePreferencesState } from "./preferencesAtoms"
import { runtimeContextLayer } from "./runtime"

export const mobilePreferencesState = createMobilePreferencesState(Atom.runtime(runtimeContextLayer))

export const mobilePreferencesAtom = mobilePreferencesState.preferencesAtom
export const updateMobilePreferencesAtom = mobilePreferencesState.updatePreferencesAtom
