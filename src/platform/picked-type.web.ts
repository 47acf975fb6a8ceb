/** Of what type a picked file is by now. */
export const pickedType = (_uri: string, told?: string): string | null => told ?? null
