/** What a computer could do with conversations. What is false, the phone does not offer. */
export const VESKORA_DESKTOP_SUPPORTS: Readonly<
  Record<"archiveThread" | "deleteThread" | "runtimeModeSwitch", boolean>
> = { archiveThread: false, deleteThread: false, runtimeModeSwitch: false }
