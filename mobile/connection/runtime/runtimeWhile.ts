import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"

/**
 * A runtime that lives while the cell is true. Whatever runs on it ends with it, also what cells have kept for a later
 * reader; a command that is under way then counts as interrupted, and is not taken up again when the runtime comes back.
 */
export const runtimeWhile = <R, E>(isWanted: Atom.Atom<boolean>, layer: Layer.Layer<R, E>) =>
  Atom.runtime((get) => (get(isWanted) ? layer : Layer.effectContext<R, E, never>(Effect.interrupt)))
