import type { Route } from '../http.ts'

export const storageRoutes: Route[] = []
