import { makeTurns } from "@quarnix/shared/turns"

/**
 * A device refuses a recording while another one is still being stopped, so the next one waits for that. It does not wait for one
 * that goes on: the microphone would open again when the user stops that one and believes it closed.
 */
export const recordInTurn = <Request, Sound>(
  /** Begins a recording. The answer ends it and gives its sound, or null if nothing was recorded. */
  open: (request: Request) => Promise<() => Promise<Sound | null>>
) => {
  const inTurn = makeTurns()
  let isOn = false
  return (request: Request) =>
    new Promise<{ readonly stop: () => Promise<Sound | null> }>((resolve, reject) => {
      if (isOn) throw new Error("正在录另一段话，先把那一段停下。")
      const record = async () => {
        const close = await open(request)
        isOn = true
        await new Promise<void>((isOver) => {
          const end = () => {
            isOn = false
            return close().finally(isOver)
          }
          let stopped: Promise<Sound | null> | undefined
          resolve({ stop: () => (stopped ??= end()) })
        })
      }
      inTurn(record).catch(reject)
    })
}
