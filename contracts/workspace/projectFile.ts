import * as Schema from "effect/Schema"
import { described } from "../descriptions.ts"
import { ThreadEnvMode } from "../environment/environmentDescriptor.ts"
import { ProjectScriptIcon } from "../orchestration/projects.ts"
import { TrimmedNonEmptyString } from "../schema.ts"

/** The name of a file at the root of a repository, which everyone who opens the repository shares. */
export const ORVEL_PROJECT_FILE_NAME = "orvel.json"

/** Names the published schema. The documentation has no public host yet, so nothing is served under this one. */
export const ORVEL_PROJECT_FILE_SCHEMA_URL = "https://docs.orvel.example/schema/orvel.json"

// People write this file by hand: a bound holds for the text as written, so that an editor can check it.
const NonBlank = Schema.String.check(Schema.isMinLength(1)).pipe(Schema.decodeTo(TrimmedNonEmptyString))

/** Without an icon, "play" is shown. */
export const OrvelProjectFileScript = Schema.Struct({
  name: described("Display name for the script, shown in the Orvel Code scripts menu.", NonBlank),
  command: described("Shell command executed in a Orvel Code terminal at the project root.", NonBlank),
  icon: Schema.optionalKey(
    described('Icon shown next to the script in the scripts menu. Defaults to "play".', ProjectScriptIcon)
  ),
  runOnWorktreeCreate: Schema.optionalKey(
    described(
      "When true, the script runs automatically after a worktree is created for a new thread.",
      Schema.Boolean
    )
  ),
  previewUrl: Schema.optionalKey(
    described(
      "URL opened in the in-app browser preview when this script runs. Only honored on the desktop build.",
      NonBlank
    )
  ),
  autoOpenPreview: Schema.optionalKey(
    described(
      "When true, automatically open the preview panel at `previewUrl` the moment the script starts.",
      Schema.Boolean
    )
  )
}).annotate({ description: "A project script that team members can import into Orvel Code." })
export type OrvelProjectFileScript = typeof OrvelProjectFileScript.Type

export const OrvelProjectFile = Schema.Struct({
  $schema: Schema.optionalKey(
    described(
      `URL of the JSON Schema for this file, typically ${ORVEL_PROJECT_FILE_SCHEMA_URL}.`,
      Schema.String
    )
  ),
  iconPath: Schema.optionalKey(
    described(
      "Workspace-relative path of the project icon, for example assets/logo.svg. Looked at before the built-in icon locations.",
      Schema.String.check(Schema.isBetweenLength(1, 512)).pipe(Schema.decodeTo(TrimmedNonEmptyString))
    )
  ),
  defaultThreadEnvMode: Schema.optionalKey(
    described(
      'Where new threads start for this repository: "worktree" for a fresh git worktree, "local" for the current checkout. A project setting in the app overrides it; when neither is set, the global default applies.',
      ThreadEnvMode
    )
  ),
  scripts: Schema.optionalKey(
    described(
      "Project scripts shared with everyone who opens this repository in Orvel Code.",
      Schema.Array(OrvelProjectFileScript).check(Schema.isMaxLength(50))
    )
  )
}).annotate({
  title: "Orvel project file",
  description: `Project configuration kept in the repository as ${ORVEL_PROJECT_FILE_NAME} at its root. See the documentation of Orvel Code.`
})
export type OrvelProjectFile = typeof OrvelProjectFile.Type
