import type { Route } from '../http.ts'

export const functionRoutes: Route[] = []
