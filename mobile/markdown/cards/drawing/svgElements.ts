export {
  Circle,
  ClipPath,
  Defs,
  Ellipse,
  G,
  Line,
  Marker,
  Path,
  Polygon,
  Polyline,
  Rect,
  Svg,
  Text as SvgText,
  TSpan
} from "react-native-svg"

/** What a browser draws, in the words that the phone's kit knows. */
export { drawingForPhone as readyToDraw } from "../../blocks/svg/drawingForPhone"
