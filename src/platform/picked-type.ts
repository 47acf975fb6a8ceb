/** The phone's picker writes a PNG anew as one and all others as JPEG, but tells the type that they had. */
export const pickedType = (uri: string, _told?: string): string | null =>
  /\.png$/i.test(uri) ? 'image/png' : 'image/jpeg'
