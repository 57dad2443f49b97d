import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { runtimeContextLayer } from "../runtime"
import type { Chosen, ChosenPatch, PreferenceGroup, Readings } from "./preferences"
import { createMobilePreferencesState } from "./preferencesAtoms"

const mobilePreferencesState = createMobilePreferencesState(Atom.runtime(runtimeContextLayer))

export const mobilePreferencesAtom = mobilePreferencesState.preferencesAtom
export const updateMobilePreferencesAtom = mobilePreferencesState.updatePreferencesAtom

const chosenAtoms = Atom.family((group: PreferenceGroup<Readings>) =>
  Atom.make((get) => AsyncResult.getOrElse(AsyncResult.map(get(mobilePreferencesAtom), group.of), () => null))
)

/** What the user chose of a group, for as long as a view shows it. Null until it has been read. */
export const usePreferences = <Fields extends Readings>(group: PreferenceGroup<Fields>) =>
  useAtomValue(chosenAtoms(group)) as Chosen<Fields> | null

/** Changes what the user chose. The change shows at once, and is taken back if it cannot be saved. */
export const choose = <Fields extends Readings>(
  _group: PreferenceGroup<Fields>,
  patch: ChosenPatch<Fields>
): void => appAtomRegistry.set(updateMobilePreferencesAtom, patch)
