import { IDENTITY } from '@/core/data/outside'

const ENCYCLOPEDIA = /^https?:\/\/([\w-]+\.)*wiki[mp]edia\.org\//i

/** Where a cover is loaded from. The encyclopedia wants to know who asks for its pictures. */
export const coverSource = (uri: string): { uri: string; headers?: Record<string, string> } =>
  ENCYCLOPEDIA.test(uri) ? { uri, headers: { ...IDENTITY } } : { uri }
