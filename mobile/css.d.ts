/** Style sheets are imported for their effect; the bundler compiles them. */
declare module "*.css"

/** The bundler puts fonts into the app as files, and gives a number or an address for each. */
declare module "*.ttf" {
  const font: number
  export default font
}
declare module "*.woff2" {
  const font: number
  export default font
}
