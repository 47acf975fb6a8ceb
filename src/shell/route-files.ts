import { ctx } from 'expo-router/_ctx'
import { routeNames, setPaths } from '@/core/paths'

const keys: string[] = ctx.keys()
setPaths(keys)

const layouts: string[] = keys.flatMap((key) => /^\.\/(.+)\/_layout\.[jt]sx?$/.exec(key)?.[1] ?? [])

/** The screens of the root stack by route name. A folder with a layout of its own is one of them. */
export const rootScreens = [
  ...new Set(routeNames(keys).map((name) => layouts.find((folder) => name.startsWith(`${folder}/`)) ?? name)),
]
