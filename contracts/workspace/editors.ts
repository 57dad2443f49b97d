import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"

/** How a path, and the line in it, is handed to an editor's command. */
export const EditorLaunchStyle = Schema.Literals(["direct-path", "goto", "line-column"])
export type EditorLaunchStyle = typeof EditorLaunchStyle.Type

interface Editor {
  readonly id: string
  readonly label: string
  /** The names under which the command may be installed. Null: the computer's own file manager. */
  readonly commands: ReadonlyArray<string> | null
  readonly baseArgs?: ReadonlyArray<string>
  readonly launchStyle: EditorLaunchStyle
  /** The scheme of links that open a file of another computer over SSH. */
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
] as const satisfies ReadonlyArray<Editor>

export const EditorId = Schema.Literals(EDITORS.map(({ id }) => id))
export type EditorId = typeof EditorId.Type

export const FileManagerRevealKind = Schema.Literals(["finder", "file-explorer", "files"])
export type FileManagerRevealKind = typeof FileManagerRevealKind.Type

/** A host name on a Tailscale network, or a multicast name on the local one. */
export const RemoteOpenTargetKind = Schema.Literals(["tailscale", "mdns"])
export type RemoteOpenTargetKind = typeof RemoteOpenTargetKind.Type

/** A name under which other computers reach this one. */
export const RemoteOpenTarget = Schema.Struct({ kind: RemoteOpenTargetKind, host: TrimmedNonEmptyString })
export type RemoteOpenTarget = typeof RemoteOpenTarget.Type
