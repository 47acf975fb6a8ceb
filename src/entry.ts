// What the first screen waits for begins at once: the session, the look, the faces and the link that opened the app.
import '@/core/session/session'
// It hears of every sign-out, also within the first seconds: else the phone keeps what it should forget.
import '@/core/session/door'
import '@/core/look/theme'
import '@/shell/use-fonts-ready'
import '@/shell/use-sign-in-links'
import '@/shell/route-files'
import '@/shell/features'
// What the phone may start the app for while it is closed.
import '@/features/health/sync/task'
import '@/widgets/home-screen'
import 'expo-router/entry'
// Every screen stands in the root layout: in the browser it comes with the first file instead of after it.
import '@/shell/root-layout'
