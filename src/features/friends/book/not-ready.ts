export const NOT_READY = "Your Friends book isn't ready on your account yet."
