import { QUICK_PLACEHOLDER_TITLE } from "../store/quickTitles"

export const quickConversationDisplayTitle = (title: string): string =>
  title === QUICK_PLACEHOLDER_TITLE ? "新对话" : title

export const quickDeleteConfirmMessage = (reachesComputer: boolean): string =>
  reachesComputer ? "删除后，电脑上的这条对话也会删除（电脑会先放进回收站）。" : "删除后只移除本机副本。"

/** For deleting from a list, where the message has to name the conversation. */
export const quickDeleteFromListMessage = (title: string, reachesComputer: boolean): string =>
  `删除「${quickConversationDisplayTitle(title)}」？${
    reachesComputer ? quickDeleteConfirmMessage(true) : "这只会删除本机副本。"
  }`
