import type { WorkbenchItem } from "./workbenchItems"

const contentOf = ({ date, projectTitle, startTime, title }: WorkbenchItem) =>
  [title, date, startTime, projectTitle].join("\0")

/**
 * Which open dates and to-dos a lawyer would miss without this computer: those without a case, because the phone seems to keep them,
 * and those of a case that another computer has, too, but without them. With any other case, she expects its dates to go.
 */
export const missedWithout = (
  environmentId: string,
  items: ReadonlyArray<WorkbenchItem>,
  today: string
): ReadonlyArray<WorkbenchItem> => {
  const elsewhere = new Set(items.filter((item) => item.environmentId !== environmentId).map(contentOf))
  return items.filter(
    (item) =>
      item.environmentId === environmentId &&
      (item.projectTitle === null || item.place !== null) &&
      // The lawyer has not entered recurring items herself, nor those from a calendar that the computer subscribes to.
      item.showCheckbox &&
      !item.completed &&
      (item.kind === "task" || (item.date ?? today) >= today) &&
      !elsewhere.has(contentOf(item))
  )
}
