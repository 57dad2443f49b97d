import { EnvironmentRpcUnavailableError, isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import { expect, it } from "vitest"
import { userFacingErrorText } from "../theme/text/errorTexts"
import { runOrThrow } from "./runOrThrow"

it("what a computer that is away cannot do is told in the user's words, and still known by its kind", async () => {
  const away = new EnvironmentRpcUnavailableError({
    environmentId: EnvironmentId.make("office"),
    message: "Office is not connected."
  })
  const command = createRuntimeCommand(Atom.runtime(Layer.empty), {
    label: "test",
    execute: () => Effect.fail(away)
  })
  const error = await runOrThrow(command, undefined).catch((thrown: unknown) => thrown)
  expect(isLostConnection(error)).toBe(true)
  expect(userFacingErrorText(error, "没能生成文件")).toBe("电脑暂未连接，请稍后再试")
})
