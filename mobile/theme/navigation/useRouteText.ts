import { isFilled } from "@quarnix/shared/jsonFields"
import { type NavigatorScreenParams, useRoute } from "@react-navigation/native"

type Root = ReactNavigation.RootParamList

type Inside<Sheet> = NonNullable<Sheet> extends NavigatorScreenParams<infer Screens> ? Screens : never

type Given = Root & Inside<Root["NewTaskSheet"]>

/** Reads the parameters of a screen. A link gives each as text, which may be blank, and a repeated one as a list. */
export const useRouteText = <Name extends keyof Given>(_route: Name) => {
  const params = useRoute().params as Readonly<Record<string, unknown>> | undefined
  return (name: keyof NonNullable<Given[Name]> & string): string | null => {
    const [first] = [params?.[name]].flat()
    return isFilled(first) ? first : null
  }
}
