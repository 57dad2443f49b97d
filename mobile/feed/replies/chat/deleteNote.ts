/** What becomes of the other copies of a conversation that is deleted here. */
export const chatSettingsDeleteNote = (
  conversation: { readonly kind: "thread" } | { readonly kind: "quick"; readonly syncsToComputer: boolean }
): string => {
  if (conversation.kind === "thread") return "删除后，电脑上的这条会话也会移进回收站"
  return conversation.syncsToComputer ? "删除后，电脑上的这条对话也会移进回收站" : "删除只删手机上这份"
}
