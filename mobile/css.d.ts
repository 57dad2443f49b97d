/** Style sheets are imported for their effect; the bundler compiles them. */
declare module "*.css"
