export { download } from "./download.web"
