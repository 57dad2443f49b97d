import { expect, it } from "vitest"
import {
  commandProgramName,
  extractToolCommand,
  normalizeCommandValue,
  stripTrailingExitCode
} from "./commandLine"

it.each([
  ["bash -lc 'ls -la'", "ls -la"],
  [["/bin/zsh", "-lc", "cd src && ls"], "cd src && ls"],
  ['"C:\\Program Files\\pwsh.exe" -NoProfile -COMMAND Get-ChildItem', "Get-ChildItem"],
  ['cmd.exe /c "dir /b"', "dir /b"],
  // A quote that is never closed, no flag, no script, a shell of another name.
  ["bash -c 'echo", "bash -c 'echo"],
  ['"bash -c ls', '"bash -c ls'],
  ["bash script.sh", "bash script.sh"],
  ["bash -c ", "bash -c"],
  ["fish -c ls", "fish -c ls"],
  [["", " "], null],
  [{ command: "ls" }, null]
])("%j runs %j", (value, command) => {
  expect(normalizeCommandValue(value)).toBe(command)
})

it("finds the command where each agent keeps it", () => {
  const command = { command: "ls", rawCommand: "sh -c ls" }
  expect(extractToolCommand({ data: { command: "x", item: { input: { command: "sh -c ls" } } } })).toEqual(
    command
  )
  const told = { itemType: "command_execution", detail: "sh -c ls <exited with exit code 0>" }
  expect(extractToolCommand(told)).toEqual(command)
})

it.each([
  ["make test\n<Exited with exit code 1> ", { output: "make test", exitCode: 1 }],
  ["<exited with exit code 0>", { output: null, exitCode: 0 }],
  ["says <exited with exit code 1> in between", { output: "says <exited with exit code 1> in between" }]
])("%j ends with %j", (text, parts) => {
  expect(stripTrailingExitCode(text)).toEqual(parts)
})

it.each([
  ["LANG=C sudo /usr/bin/git log", "git"],
  ["'C:\\tools\\Rg.exe' x", "rg"],
  ["$(which ls) x", null]
])("%j is called %j", (command, name) => {
  expect(commandProgramName(command)).toBe(name)
})
