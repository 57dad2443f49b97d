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
