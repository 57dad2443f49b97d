import { createContext, type ReactNode } from "react"

/** What a conversation shows under its messages besides their own content. */
export const MessageExtraContext = createContext<(messageId: string) => ReactNode>(() => null)
