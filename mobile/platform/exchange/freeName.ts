/** "起诉状 (1).docx" where "起诉状.docx" is taken. */
export const freeName = (name: string, taken: ReadonlySet<string>): string => {
  const dot = name.lastIndexOf(".")
  const [start, ending] = dot > 0 ? [name.slice(0, dot), name.slice(dot)] : [name, ""]
  let free = name
  for (let number = 1; taken.has(free); number++) free = `${start} (${number})${ending}`
  return free
}
