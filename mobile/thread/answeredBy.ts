/** Where a conversation is answered, with the case that it belongs to. */
export const threadAnsweredBySubtitle = ({
  computerLabel,
  projectTitle
}: {
  readonly computerLabel?: string | null | undefined
  readonly projectTitle?: string | null | undefined
}): string =>
  [projectTitle?.trim(), `在 ${computerLabel?.trim() || "电脑"} 上回答`].filter(Boolean).join(" · ")
