/** The incomplete line, and the data lines of the incomplete event. */
export interface SseDecoderState {
  readonly buffer: string
  readonly dataLines: ReadonlyArray<string>
}

export const NOTHING_DECODED: SseDecoderState = { buffer: "", dataLines: [] }

const DATA = "data:"

/** Takes the next piece of an event stream, wherever it was cut, and gives the data of the events that are now whole. */
export const consumeSseChunk = (
  { buffer, dataLines: open }: SseDecoderState,
  text: string,
  isLast = false
): { readonly state: SseDecoderState; readonly data: ReadonlyArray<string> } => {
  const lines = (buffer + text).split(/\r?\n/)
  const rest = isLast ? "" : (lines.pop() ?? "")
  const data: Array<string> = []
  let dataLines = [...open]
  const close = () => {
    if (dataLines.length > 0) data.push(dataLines.join("\n"))
    dataLines = []
  }
  for (const line of lines) {
    if (line === "") close()
    else if (line.startsWith(DATA)) dataLines.push(line.slice(DATA.length).replace(/^ /, ""))
  }
  if (isLast) close()
  return { state: { buffer: rest, dataLines }, data }
}
