/** The classes of a message that the user has written: on the right, and never as wide as an answer. */
export const OWN_MESSAGE = "max-w-[80%] items-end gap-1 self-end"

export const OWN_BUBBLE = "max-w-full gap-1.5 self-end rounded-[20px] bg-user-bubble px-4 py-2.5"
