import type { HealthClient } from './health'

export type { HealthClient, HealthRecord, HealthSpan, HealthType } from './health'

export const BACKGROUND = 'BackgroundAccessPermission'

/** A browser keeps no health records: they are never there. */
export const healthStatus = async (): Promise<number> => 1
export const healthClient = async (): Promise<HealthClient | null> => null
export const openHealthSettings = () => {}
export const declaredPermissions = (): string[] => []
