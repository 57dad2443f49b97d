import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import { expect, it } from "vitest"
import { runOrThrow } from "./runOrThrow"
import { office } from "./runtime/connectionRuntime.testing"
import { shellEnvironment } from "./shellEnvironment"

it("a computer that is asked to open a folder in one of its programs is told which", async () => {
  const asked: Array<unknown> = []
  const open = (input: unknown) => Effect.sync(() => void asked.push(input))
  office.connect(serverConfigFixture(), { [WS_METHODS.shellOpenInEditor]: open })
  const input = { cwd: "C:\\案卷", editor: "file-manager", reveal: true } as const
  await runOrThrow(shellEnvironment.openInEditor, { environmentId: office.environmentId, input })
  expect(asked).toEqual([input])
})
