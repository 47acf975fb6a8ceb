let patterns: RegExp[] = []

/** Tells which screens there are, by the router's own keys ("./(tabs)/journal.tsx", "./habit/[id].tsx"). */
export function setPaths(keys: string[]) {
  patterns = routeNames(keys)
    .filter((name) => !name.startsWith('+'))
    .map((name) => new RegExp(`^${name.split('/').flatMap(segmentPattern).join('')}$`))
}

/** Whether a screen exists for a link ("/habit/3?from=today"). A link to a path that isn't there isn't shown. */
export function hasPath(href: string): boolean {
  const path = href.replace(/[?#].*$/, '').replace(/\/+$/, '')
  return patterns.some((pattern) => pattern.test(path))
}

/** The route files' names below the routes folder. Layouts are left out, and what a phone's links go through. */
export function routeNames(keys: string[]): string[] {
  const names = keys.map((key) => key.replace(/^\.\//, '').replace(/\.[jt]sx?$/, ''))
  return names.filter((name) => !/(^|\/)_layout$|^\+native-intent$/.test(name))
}

/** A group adds nothing to the path, "index" stands for its folder, and a name in brackets matches any one segment. */
function segmentPattern(segment: string): string[] {
  if (segment === 'index' || /^\(.*\)$/.test(segment)) return []
  return [/^\[.*\]$/.test(segment) ? '/[^/]+' : `/${segment.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}`]
}
