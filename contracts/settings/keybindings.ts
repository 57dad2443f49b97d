import * as Schema from "effect/Schema"
import { ForwardCompatibleArray, OpaqueFailure, Tree, textUpTo } from "../schema.ts"

export const MAX_KEYBINDING_VALUE_LENGTH = 64
/** How deeply the text of a condition may be nested. The schema of the parsed tree does not check this. */
export const MAX_WHEN_EXPRESSION_DEPTH = 64
export const MAX_SCRIPT_ID_LENGTH = 24
export const MAX_KEYBINDINGS_COUNT = 256

const MAX_WHEN_LENGTH = 256

export const THREAD_JUMP_KEYBINDING_COMMANDS = [
  "thread.jump.1",
  "thread.jump.2",
  "thread.jump.3",
  "thread.jump.4",
  "thread.jump.5",
  "thread.jump.6",
  "thread.jump.7",
  "thread.jump.8",
  "thread.jump.9"
] as const

export const MODEL_PICKER_JUMP_KEYBINDING_COMMANDS = [
  "modelPicker.jump.1",
  "modelPicker.jump.2",
  "modelPicker.jump.3",
  "modelPicker.jump.4",
  "modelPicker.jump.5",
  "modelPicker.jump.6",
  "modelPicker.jump.7",
  "modelPicker.jump.8",
  "modelPicker.jump.9"
] as const

export const STATIC_KEYBINDING_COMMANDS = [
  "sidebar.toggle",
  "terminal.toggle",
  "terminal.split",
  "terminal.splitVertical",
  "terminal.new",
  "terminal.close",
  "rightPanel.toggle",
  "rightPanel.toggleMaximized",
  "rightPanel.close",
  "diff.toggle",
  "preview.toggle",
  "preview.refresh",
  "preview.focusUrl",
  "preview.zoomIn",
  "preview.zoomOut",
  "preview.resetZoom",
  "commandPalette.toggle",
  "filePicker.toggle",
  "projectSearch.toggle",
  "themeEditor.toggle",
  "composer.stash",
  "chat.new",
  "chat.newLocal",
  "editor.openFavorite",
  "modelPicker.toggle",
  ...MODEL_PICKER_JUMP_KEYBINDING_COMMANDS,
  "thread.stop",
  "thread.previous",
  "thread.next",
  "thread.copyReference",
  "thread.settle",
  "thread.pin",
  ...THREAD_JUMP_KEYBINDING_COMMANDS
] as const

/** Matches the commands that run a project script, such as "script.build.run". The script's id stands in the middle. */
export const SCRIPT_RUN_COMMAND_PATTERN = new RegExp(
  `^script\\.[a-z0-9][a-z0-9-]{0,${MAX_SCRIPT_ID_LENGTH - 1}}\\.run$`
)

export const KeybindingCommand = Schema.Union([
  Schema.Literals(STATIC_KEYBINDING_COMMANDS),
  Schema.TemplateLiteral(["script.", Schema.String, ".run"]).check(
    Schema.isPattern(SCRIPT_RUN_COMMAND_PATTERN)
  )
])
export type KeybindingCommand = typeof KeybindingCommand.Type

export const KeybindingValue = textUpTo(MAX_KEYBINDING_VALUE_LENGTH)
export type KeybindingValue = typeof KeybindingValue.Type

/** The condition of a rule, as the user wrote it. */
export const KeybindingWhen = textUpTo(MAX_WHEN_LENGTH)
export type KeybindingWhen = typeof KeybindingWhen.Type

export const KeybindingRule = Schema.Struct({
  key: KeybindingValue,
  command: KeybindingCommand,
  when: Schema.optionalKey(KeybindingWhen)
})
export type KeybindingRule = typeof KeybindingRule.Type

/** The keybindings file. One bad rule fails it. */
export const KeybindingsConfig = Schema.Array(KeybindingRule).check(Schema.isMaxLength(MAX_KEYBINDINGS_COUNT))
export type KeybindingsConfig = typeof KeybindingsConfig.Type

export const KeybindingShortcut = Schema.Struct({
  key: KeybindingValue,
  metaKey: Schema.Boolean,
  ctrlKey: Schema.Boolean,
  shiftKey: Schema.Boolean,
  altKey: Schema.Boolean,
  /** The platform's own primary modifier, such as Command on a Mac. */
  modKey: Schema.Boolean
})
export type KeybindingShortcut = typeof KeybindingShortcut.Type

export type KeybindingWhenNode =
  | { readonly type: "identifier"; readonly name: string }
  | { readonly type: "not"; readonly node: KeybindingWhenNode }
  | { readonly type: "and" | "or"; readonly left: KeybindingWhenNode; readonly right: KeybindingWhenNode }

const WhenNode: Schema.Codec<KeybindingWhenNode> = Schema.Union([
  Schema.Struct({ type: Schema.Literal("identifier"), name: Schema.NonEmptyString }),
  Schema.Struct({ type: Schema.Literal("not"), node: Schema.suspend(() => WhenNode) }),
  Schema.Struct({
    type: Schema.Literals(["and", "or"]),
    left: Schema.suspend(() => WhenNode),
    right: Schema.suspend(() => WhenNode)
  })
])

/** A parsed condition. An identifier is true while the context flag of that name is set. */
export const KeybindingWhenNode = Tree(WhenNode)

export const ResolvedKeybindingRule = Schema.Struct({
  command: KeybindingCommand,
  shortcut: KeybindingShortcut,
  /** Absent: the rule always applies. */
  whenAst: Schema.optionalKey(KeybindingWhenNode)
})
export type ResolvedKeybindingRule = typeof ResolvedKeybindingRule.Type

/** A rule for a command that only a newer peer knows is dropped. */
export const ResolvedKeybindingsConfig = ForwardCompatibleArray(ResolvedKeybindingRule).check(
  Schema.isMaxLength(MAX_KEYBINDINGS_COUNT)
)
export type ResolvedKeybindingsConfig = typeof ResolvedKeybindingsConfig.Type

/** Match this error by its tag, which is not the name of the class. */
export class KeybindingsConfigError extends Schema.TaggedError<KeybindingsConfigError>()(
  "KeybindingsConfigParseError",
  {
    configPath: Schema.String,
    detail: Schema.String,
    cause: Schema.optionalKey(OpaqueFailure)
  }
) {
  override get message(): string {
    return `Unable to parse keybindings config at ${this.configPath}: ${this.detail}`
  }
}
