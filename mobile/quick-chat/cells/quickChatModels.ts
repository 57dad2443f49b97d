import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import { NO_NETWORK } from "../../connection/away"
import { environmentCatalog, useIsPhoneOffline } from "../../connection/environmentCatalog"
import { definePreferences, text } from "../../persistence/preferences/preferences"
import { choose, mobilePreferencesAtom } from "../../persistence/preferences/preferencesState"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { listModels, type QuickChatModel } from "../service/listModels"

const quickChatPreferences = definePreferences({ quickChatModelId: text })

interface Offered {
  readonly models: ReadonlyArray<QuickChatModel>
  readonly loading: boolean
  /** A sentence for the user, if the last request failed. The models from before are kept. */
  readonly error: string | null
}

const offeredAtom = Atom.make<Offered>({ models: [], loading: true, error: null }).pipe(
  Atom.keepAlive,
  Atom.withLabel("quick-chat:offered-models")
)

export const defaultQuickChatModel = (models: ReadonlyArray<QuickChatModel>): QuickChatModel | null =>
  models.find(({ supportsTools }) => supportsTools) ?? models[0] ?? null

/**
 * The models that the service offers, and the one that answers. That is the user's choice, if the service still offers it. The
 * choice itself is only stored, never copied, so that data that is read late can't replace it.
 */
export const quickChatModelsAtom = Atom.make((get) => {
  const offered = get(offeredAtom)
  if (offered.models.length === 0 && get(environmentCatalog.networkStatusValueAtom) === "offline") {
    return { ...offered, loading: false, error: NO_NETWORK, selectedModel: null }
  }
  const preferences = get(mobilePreferencesAtom)
  // Before the choice is known, nothing may be answered by another model.
  if (AsyncResult.isInitial(preferences)) return { ...offered, selectedModel: null, loading: true }
  const { quickChatModelId } = quickChatPreferences.of(AsyncResult.getOrElse(preferences, () => ({})))
  const chosen = offered.models.find(({ id }) => id === quickChatModelId)
  return { ...offered, selectedModel: chosen ?? defaultQuickChatModel(offered.models) }
}).pipe(Atom.withLabel("quick-chat:models"))

let refreshing: Promise<void> | null = null

const refresh = async (): Promise<void> => {
  const change = (to: Partial<Offered>) =>
    appAtomRegistry.update(offeredAtom, (offered) => ({ ...offered, ...to }))
  change({ loading: true, error: null })
  try {
    const models = await listModels()
    change({ models, loading: false, error: models.length === 0 ? "当前没有可用模型。" : null })
  } catch (error) {
    change({ loading: false, error: userFacingErrorText(error, "无法加载模型列表。") })
  }
}

/** Fetches the models again. Never rejects. Calls during a request share its result. */
export const refreshQuickChatModels = (): Promise<void> =>
  (refreshing ??= refresh().finally(() => (refreshing = null)))

/** Chooses a model. Does nothing if the service does not offer it. */
export const selectQuickChatModel = (id: string): void => {
  if (appAtomRegistry.get(offeredAtom).models.some((model) => model.id === id)) {
    choose(quickChatPreferences, { quickChatModelId: id })
  }
}

/** Asks for the models when they are first shown, or as soon as there is a network. */
export const useQuickChatModels = () => {
  const isOffline = useIsPhoneOffline()
  useEffect(() => {
    if (!isOffline && appAtomRegistry.get(offeredAtom).models.length === 0) void refreshQuickChatModels()
  }, [isOffline])
  return useAtomValue(quickChatModelsAtom)
}
