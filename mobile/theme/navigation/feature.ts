import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type * as Effect from "effect/Effect"
import type { ComponentType, FunctionComponent } from "react"

type Load<Loaded> = () => Promise<{ readonly default: Loaded }>

/** One screen: how a link names it, and how it is shown before it says otherwise itself. */
export interface Route<Given = unknown> {
  /** The path of a link to this screen, below the app's prefix. */
  readonly path: string
  /** The parameters that a link may have after its "?". All others are never written into a link. */
  readonly query?: ReadonlyArray<keyof Given & string>
  /** The parameters that the screen gets by default. */
  readonly given?: object
  /** The title in the header. Without it, the route has no header: its screen draws what it needs. */
  readonly title?: string
  /** The tab to which the header leads back if a link has opened the screen. */
  readonly tab?: MainTabKey
  readonly presentation?: "card" | "fullScreenModal"
  /** Loads the screen. Left out for a screen that comes with the app itself. */
  readonly screen?: Load<FunctionComponent>
}

/** A route for each name, and what each is given. A link gives every value as text. */
type Routes<Given> = { readonly [Name in keyof Given]: Route<NonNullable<Given[Name]>> }

export type MainTabKey = "workbench" | "cases" | "chats" | "tools"

/**
 * What one feature brings to the app. The shell merges all of them and knows nothing else of any. Whatever stands
 * here is loaded when it is needed, so that start-up does not grow with the app.
 */
export interface Feature<Root = object, Settings = object, NewTask = object> {
  readonly routes?: Routes<Root>
  /** Screens inside the settings. */
  readonly settingsRoutes?: Routes<Settings>
  /** Screens inside the sheet that begins a new task. */
  readonly newTaskRoutes?: Routes<NewTask>
  /** What a main tab shows. It stays as it was left while another is open. */
  readonly tabs?: { readonly [Key in MainTabKey]?: Load<ComponentType> }
  /**
   * Components that are mounted as long as someone is signed in, whichever screen is open. They draw nothing, or something over
   * all screens.
   */
  readonly workers?: ReadonlyArray<Load<ComponentType>>
  /** Each deletes what the feature has stored about a computer, once that computer is removed. */
  readonly cleaners?: ReadonlyArray<Load<(environmentId: EnvironmentId) => Effect.Effect<void, unknown>>>
}
