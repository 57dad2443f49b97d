import * as Context from "effect/Context"
import type * as Stream from "effect/Stream"
import type { PlatformConnectionRegistration } from "../connection/registrations.ts"

/** The computers that the host platform supplies by itself. Every element is the whole present list. */
export class PlatformConnectionSource extends Context.Service<
  PlatformConnectionSource,
  { readonly registrations: Stream.Stream<ReadonlyArray<PlatformConnectionRegistration>> }
>()("@quarnix/client-runtime/platform/source/PlatformConnectionSource") {}
