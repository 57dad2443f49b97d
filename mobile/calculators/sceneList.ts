import type { CalculatorForm, ListFieldSpec, ListRow, SceneList } from "./scene"

/** The list that a form holds under the key of `spec`, with its edits. A new row begins with `blank`. */
export const sceneList = <Form extends CalculatorForm>(
  spec: ListFieldSpec,
  blank: Readonly<Record<string, string>>
): SceneList<Form> => {
  const change = (form: Form, next: (rows: ReadonlyArray<ListRow>) => ReadonlyArray<ListRow>): Form => ({
    ...form,
    [spec.key]: next(form[spec.key] as ReadonlyArray<ListRow>)
  })
  return {
    spec,
    // The new id is above all others, so that React does not mistake the row for one that is on the screen.
    add: (form) =>
      change(form, (rows) => [...rows, { ...blank, id: Math.max(0, ...rows.map(({ id }) => id)) + 1 }]),
    update: (form, id, patch) =>
      change(form, (rows) => rows.map((row) => (row.id === id ? { ...row, ...patch } : row))),
    remove: (form, id) => change(form, (rows) => rows.filter((row) => row.id !== id))
  }
}
