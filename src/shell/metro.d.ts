declare namespace NodeJS {
  interface Require {
    /** The bundler's own: every file below a folder whose path matches. */
    context<T>(folder: string, deep: boolean, names: RegExp): { keys: () => string[]; (key: string): { default: T } }
  }
}
