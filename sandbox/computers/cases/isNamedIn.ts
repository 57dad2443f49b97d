import { WORKBENCH } from "../orchestration/seedConversations.ts"

/**
 * A text is about a case if it names a party of the case's title, such as "周砚秋" or "贺临川" in "周砚秋诉贺临川民间借贷". Three
 * characters are a person's name, and enough of a company's. What is about no case lies in a project called "对话", which is no
 * party.
 */
export const isNamedIn = (text: string) => (project: { readonly id: string; readonly title: string }) =>
  project.id !== WORKBENCH &&
  project.title.split(/[与诉涉]/).some((party) => party.length > 1 && text.includes(party.slice(0, 3)))
