import type { Route } from '../http.ts'

export const restRoutes: Route[] = []
