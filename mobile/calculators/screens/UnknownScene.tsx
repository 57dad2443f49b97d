import { EmptyScreen } from "../../theme/views/EmptyState"

/** For a link that names no scene. */
export const UnknownScene = () => <EmptyScreen title="找不到这个计算场景" />
