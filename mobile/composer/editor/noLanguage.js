import { Facet } from "@codemirror/state"

/**
 * In the browser this stands in for "@codemirror/language", which knows programs and weighs 50 KB. The editor's commands
 * ask for it by name; none of the keys that we use reaches it.
 */
export const IndentContext = Object
export const getIndentation = () => null
export const indentString = (_state, columns) => " ".repeat(columns)
export const syntaxTree = () => null
export const matchBrackets = () => null
export const getIndentUnit = () => 2
export const indentUnit = Facet.define()
