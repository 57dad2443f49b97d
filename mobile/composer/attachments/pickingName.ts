/** Names the choosing and reading of files for a draft. While it is under way, the draft can't be sent. */
export const pickingName = (draftKey: string): string => `pick-attachments:${draftKey}`
