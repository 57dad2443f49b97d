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

/** Rewrites a drawing into what the phone's drawing kit can draw. */
export { drawingForPhone as readyToDraw } from "../../blocks/svg/drawingForPhone"
