declare module 'fontverter' {
  /** Changes the format of a font's file: "sfnt" is TTF. */
  export function convert(font: Buffer, format: 'sfnt' | 'woff' | 'woff2'): Promise<Buffer>
}
