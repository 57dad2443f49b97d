import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Schema from "effect/Schema"
import { secureStorage } from "../platform/storage/secrets/secureStorage"

export class MobileSecureStorageError extends Schema.TaggedError<MobileSecureStorageError>()(
  "MobileSecureStorageError",
  { operation: Schema.Literals(["read", "write", "delete"]), key: Schema.String, cause: Schema.Defect() }
) {
  override get message() {
    return `Mobile secure storage operation ${this.operation} failed for key ${this.key}.`
  }
}

/** Small secrets that survive a restart. */
export class MobileSecureStorage extends Context.Service<
  MobileSecureStorage,
  {
    readonly getItem: (key: string) => Effect.Effect<string | null, MobileSecureStorageError>
    readonly setItem: (key: string, value: string) => Effect.Effect<void, MobileSecureStorageError>
    readonly removeItem: (key: string) => Effect.Effect<void, MobileSecureStorageError>
  }
>()("mobile/persistence/MobileSecureStorage") {}

const attempt = <A>(operation: MobileSecureStorageError["operation"], key: string, run: () => Promise<A>) =>
  Effect.tryPromise({ try: run, catch: (cause) => new MobileSecureStorageError({ operation, key, cause }) })

export const make = MobileSecureStorage.of({
  getItem: Effect.fn("MobileSecureStorage.getItem")((key) =>
    attempt("read", key, () => secureStorage.getItem(key))
  ),
  setItem: Effect.fn("MobileSecureStorage.setItem")((key, value) =>
    attempt("write", key, () => secureStorage.setItem(key, value))
  ),
  removeItem: Effect.fn("MobileSecureStorage.removeItem")((key) =>
    attempt("delete", key, () => secureStorage.removeItem(key))
  )
})

export const layer = Layer.succeed(MobileSecureStorage, make)
