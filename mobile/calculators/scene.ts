/**
 * What a calculator scene is made of. Every scene, the registry and the screens share these records; a scene
 * knows nothing of the registry that lists it.
 */

export type CalculatorSceneId =
  | "labor"
  | "workInjury"
  | "traffic"
  | "marital"
  | "court"
  | "interest"
  | "deadline"
  | "expression"

/** The lists that a form can hold. The name alone tells which scene a list belongs to. */
export type CalculatorListKey = "maritalAssets" | "maritalDebts" | "personalProperty" | "trafficDependents"

/** One row of a list: a number that stays with the row, and one text for each column. */
export type ListRow = { readonly id: number; readonly [column: string]: string | number }

/** What one field holds: text as typed, a date "YYYY-MM-DD", a switch, or the value of the chosen option. */
export type FieldValue = string | number | boolean

/**
 * What the user has filled in, by field key. A form is a value: every edit makes a new one. Each scene has a
 * narrower type of its own. It must be a type alias, because an interface is not assignable to this one.
 */
export type CalculatorForm = { readonly [key: string]: FieldValue | ReadonlyArray<ListRow> }

export interface CalculationResult {
  /** The headline, several values separated by "；". */
  readonly primary: string
  /** The main inputs in one line. */
  readonly summary: string
  readonly steps: ReadonlyArray<string>
  readonly legalBasis: ReadonlyArray<string>
  /** Which dated figures and provisions the result rests on. */
  readonly parameterVersion: string
  /**
   * Sentences without which the headline would mislead, one per line. They are shown beside the headline and copied
   * with it, so the steps need not repeat them.
   */
  readonly warning?: string
}

/** The error is one Chinese sentence for the user. */
export type CalculationOutcome =
  | { readonly ok: true; readonly result: CalculationResult }
  | { readonly ok: false; readonly error: string }

export interface FieldHint {
  readonly text: string
  readonly tone: "info" | "warning"
}

/** Hints by the key of a field, or by one of its `extraHintKeys` or a section's `footerHintKey`. */
export type FieldHints = { readonly [hintKey: string]: FieldHint }

export interface FieldOption {
  readonly value: string | number
  readonly label: string
}

interface FieldCaption {
  /** The key of the form value that the row edits, unique within a scene. */
  readonly key: string
  readonly label: string
  /** A second line under the label. */
  readonly sub?: string
  readonly unit?: string
  readonly placeholder?: string
  /** While a visible required field is blank, the scene says what is missing and gives no result. */
  readonly required?: boolean
  /** Further hints to show under the row, after its own. */
  readonly extraHintKeys?: ReadonlyArray<string>
}

export type FormFieldSpec =
  | (FieldCaption & { readonly kind: "money" | "decimal" | "integer" | "multiline" | "date" | "switch" })
  | (FieldCaption & { readonly kind: "select"; readonly options: ReadonlyArray<FieldOption> })
  | (FieldCaption & { readonly kind: "list"; readonly list: CalculatorListKey })

export interface FormSectionSpec {
  /** Unique within a scene. */
  readonly title: string
  readonly fields: ReadonlyArray<FormFieldSpec>
  /** The hint to show once below the section. */
  readonly footerHintKey?: string
}

export type ListColumnSpec =
  | {
      readonly key: string
      readonly label: string
      readonly kind: "text" | "money" | "integer"
      /** Only for a text that may stay blank. In all other columns the placeholder says that they may not. */
      readonly placeholder?: string
    }
  | {
      readonly key: string
      readonly label: string
      readonly kind: "select"
      readonly options: ReadonlyArray<FieldOption>
    }

export interface ListFieldSpec {
  readonly key: CalculatorListKey
  /** The name of one row, shown with its number. */
  readonly itemLabel: string
  readonly addLabel: string
  readonly fields: ReadonlyArray<ListColumnSpec>
}

/** A list of a scene: what its rows look like, and the edits of it. Each edit returns a new form. */
export interface SceneList<Form extends CalculatorForm = CalculatorForm> {
  readonly spec: ListFieldSpec
  add(form: Form): Form
  update(form: Form, id: number, patch: { readonly [column: string]: string }): Form
  remove(form: Form, id: number): Form
}

/**
 * One scene. Its operations are declared as methods, so that a scene may take its own form type where the
 * registry only knows `CalculatorForm`: every form that the registry hands to a scene began as its `defaultForm`.
 */
export interface CalculatorSceneDefinition<Form extends CalculatorForm = CalculatorForm> {
  readonly defaultForm: Form
  /** The whole layout, in the order of the screen, whatever is visible. */
  formSections(form: Form): ReadonlyArray<FormSectionSpec>
  /** Which fields show for this form. Their order is the layout's. */
  visibleFields(form: Form): ReadonlyArray<string>
  fieldHints(form: Form): FieldHints
  calculate(form: Form): CalculationOutcome
  /** The name of the result in the bar under the form. */
  resultLabel(form: Form): string
  /**
   * Applies the edit of one field. Only for scenes where a field fills in or clears others, or is kept as a
   * number; elsewhere the form takes the value as it comes.
   */
  changeField?(form: Form, key: string, value: FieldValue): Form
  readonly lists?: ReadonlyArray<SceneList<Form>>
}

export type ListChange =
  | { readonly op: "add"; readonly list: CalculatorListKey }
  | { readonly op: "remove"; readonly list: CalculatorListKey; readonly id: number }
  | {
      readonly op: "update"
      readonly list: CalculatorListKey
      readonly id: number
      /** The key of the column. */
      readonly field: string
      readonly value: string
    }

/** A list row as the form shows it: a text for every column. */
export interface ListItemView {
  readonly id: number
  readonly values: { readonly [column: string]: string }
}

/** What the bar under a form says while the user types. */
export type ResultBarModel =
  | {
      readonly state: "ready"
      readonly label: string
      readonly value: string
      readonly valueSize: "large" | "medium" | "small"
      /** The result's warning, to be shown with the value. */
      readonly warning?: string
    }
  | { readonly state: "empty" | "incomplete" | "error"; readonly text: string }
