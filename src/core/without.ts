/** The same record without one of its fields, for records that may lack any. */
export function without<T extends object>(all: T, key: keyof T): T {
  const { [key]: _gone, ...others } = all
  return others as T
}
