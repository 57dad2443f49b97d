import * as Schema from "effect/Schema"
import { OpaqueFailure, TrimmedNonEmptyString } from "../schema.ts"

/** How a path is handed to an editor's command. */
export const EditorLaunchStyle = Schema.Literals(["direct-path", "goto", "line-column"])
export type EditorLaunchStyle = typeof EditorLaunchStyle.Type

interface EditorDefinition {
  readonly id: string
  readonly label: string
  /** The commands that open the editor, in order of preference. The file manager has none. */
  readonly commands: ReadonlyArray<string> | null
  readonly baseArgs?: ReadonlyArray<string>
  readonly launchStyle: EditorLaunchStyle
  /** The URL scheme with which the editor opens a file of another computer. */
  readonly remoteScheme?: string
}

export const EDITORS = [
  { id: "cursor", label: "Cursor", commands: ["cursor"], launchStyle: "goto", remoteScheme: "cursor" },
  { id: "trae", label: "Trae", commands: ["trae"], launchStyle: "goto" },
  { id: "kiro", label: "Kiro", commands: ["kiro"], baseArgs: ["ide"], launchStyle: "goto" },
  { id: "vscode", label: "VS Code", commands: ["code"], launchStyle: "goto", remoteScheme: "vscode" },
  {
    id: "vscode-insiders",
    label: "VS Code Insiders",
    commands: ["code-insiders"],
    launchStyle: "goto",
    remoteScheme: "vscode-insiders"
  },
  { id: "vscodium", label: "VSCodium", commands: ["codium"], launchStyle: "goto", remoteScheme: "vscodium" },
  { id: "zed", label: "Zed", commands: ["zed", "zeditor"], launchStyle: "direct-path", remoteScheme: "zed" },
  { id: "antigravity", label: "Antigravity", commands: ["agy"], launchStyle: "goto" },
  { id: "idea", label: "IntelliJ IDEA", commands: ["idea"], launchStyle: "line-column" },
  { id: "aqua", label: "Aqua", commands: ["aqua"], launchStyle: "line-column" },
  { id: "clion", label: "CLion", commands: ["clion"], launchStyle: "line-column" },
  { id: "datagrip", label: "DataGrip", commands: ["datagrip"], launchStyle: "line-column" },
  { id: "dataspell", label: "DataSpell", commands: ["dataspell"], launchStyle: "line-column" },
  { id: "goland", label: "GoLand", commands: ["goland"], launchStyle: "line-column" },
  { id: "phpstorm", label: "PhpStorm", commands: ["phpstorm"], launchStyle: "line-column" },
  { id: "pycharm", label: "PyCharm", commands: ["pycharm"], launchStyle: "line-column" },
  { id: "rider", label: "Rider", commands: ["rider"], launchStyle: "line-column" },
  { id: "rubymine", label: "RubyMine", commands: ["rubymine"], launchStyle: "line-column" },
  { id: "rustrover", label: "RustRover", commands: ["rustrover"], launchStyle: "line-column" },
  { id: "webstorm", label: "WebStorm", commands: ["webstorm"], launchStyle: "line-column" },
  { id: "file-manager", label: "File Manager", commands: null, launchStyle: "direct-path" }
] as const satisfies ReadonlyArray<EditorDefinition>

const definitions: ReadonlyArray<EditorDefinition> = EDITORS

export const EditorId = Schema.Literals(EDITORS.map(({ id }) => id))
export type EditorId = typeof EditorId.Type

export const FileManagerRevealKind = Schema.Literals(["finder", "file-explorer", "files"])
export type FileManagerRevealKind = typeof FileManagerRevealKind.Type

export const LaunchEditorInput = Schema.Struct({
  cwd: TrimmedNonEmptyString,
  editor: EditorId,
  /** True to show the path in its folder in place of opening it. */
  reveal: Schema.optionalKey(Schema.Boolean)
})
export type LaunchEditorInput = typeof LaunchEditorInput.Type

/** A host name on a Tailscale network, or a multicast DNS name on the local one. */
export const RemoteOpenTargetKind = Schema.Literals(["tailscale", "mdns"])
export type RemoteOpenTargetKind = typeof RemoteOpenTargetKind.Type

/** A name under which another machine reaches this computer. */
export const RemoteOpenTarget = Schema.Struct({ kind: RemoteOpenTargetKind, host: TrimmedNonEmptyString })
export type RemoteOpenTarget = typeof RemoteOpenTarget.Type

export const REMOTE_CAPABLE_EDITOR_IDS: ReadonlyArray<EditorId> = EDITORS.flatMap((editor) =>
  "remoteScheme" in editor ? [editor.id] : []
)

export const remoteSchemeForEditor = (editor: string): string | undefined =>
  definitions.find(({ id }) => id === editor)?.remoteScheme

// Half of a surrogate pair has no UTF-8 form, and would make the encoding throw.
const encode = (text: string) => encodeURIComponent(text.replace(/[\uD800-\uDFFF]/gu, "\uFFFD"))

/** A URL that, opened on another machine, shows a file of the computer `host` in an editor there, over SSH. */
export const buildRemoteOpenUrl = ({
  editor,
  host,
  absolutePath
}: {
  readonly editor: string
  readonly host: string
  readonly absolutePath: string
}): string | undefined => {
  const scheme = remoteSchemeForEditor(editor)
  if (scheme === undefined) return undefined
  const slashed = absolutePath.replaceAll("\\", "/")
  const path = slashed.startsWith("/") ? slashed : `/${slashed}`
  const encoded = (text: string) => text.split("/").map(encode).join("/")
  if (editor !== "zed") return `${scheme}://vscode-remote/ssh-remote+${encode(host)}${encoded(path)}`
  // Zed takes the system drive of a Windows host for its root.
  const fromRoot = /^C:[\\/]/i.test(absolutePath) ? path.slice("/C:".length) : path
  return `${scheme}://ssh/${encode(host)}${encoded(fromRoot)}`
}

export class ExternalLauncherUnknownEditorError extends Schema.TaggedError<ExternalLauncherUnknownEditorError>()(
  "ExternalLauncherUnknownEditorError",
  { editor: Schema.String }
) {
  override get message() {
    return `Unknown editor: ${this.editor}`
  }
}

export class ExternalLauncherUnsupportedEditorError extends Schema.TaggedError<ExternalLauncherUnsupportedEditorError>()(
  "ExternalLauncherUnsupportedEditorError",
  { editor: EditorId }
) {
  override get message() {
    return `Unsupported editor: ${this.editor}`
  }
}

export class ExternalLauncherCommandNotFoundError extends Schema.TaggedError<ExternalLauncherCommandNotFoundError>()(
  "ExternalLauncherCommandNotFoundError",
  { editor: EditorId, command: Schema.String }
) {
  override get message() {
    return `Editor command not found: ${this.command}`
  }
}

const commandLine = (error: { readonly command: string; readonly args: ReadonlyArray<string> }) =>
  [error.command, ...error.args].join(" ")

export class ExternalLauncherBrowserSpawnError extends Schema.TaggedError<ExternalLauncherBrowserSpawnError>()(
  "ExternalLauncherBrowserSpawnError",
  {
    command: Schema.String,
    args: Schema.Array(Schema.String),
    cause: OpaqueFailure,
    target: Schema.String
  }
) {
  override get message() {
    return `Failed to launch browser target '${this.target}' with '${commandLine(this)}'`
  }
}

export class ExternalLauncherEditorSpawnError extends Schema.TaggedError<ExternalLauncherEditorSpawnError>()(
  "ExternalLauncherEditorSpawnError",
  {
    command: Schema.String,
    args: Schema.Array(Schema.String),
    cause: OpaqueFailure,
    editor: EditorId,
    target: Schema.String
  }
) {
  override get message() {
    return `Failed to launch '${this.target}' in ${this.editor} with '${commandLine(this)}'`
  }
}

export const ExternalLauncherError = Schema.Union([
  ExternalLauncherUnknownEditorError,
  ExternalLauncherUnsupportedEditorError,
  ExternalLauncherCommandNotFoundError,
  ExternalLauncherBrowserSpawnError,
  ExternalLauncherEditorSpawnError
])
export type ExternalLauncherError = typeof ExternalLauncherError.Type
