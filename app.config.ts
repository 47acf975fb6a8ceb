import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ExpoConfig } from 'expo/config'
import {
  AndroidConfig,
  type ConfigPlugin,
  withAndroidColors,
  withAndroidColorsNight,
  withAndroidManifest,
  withAndroidStyles,
  withDangerousMod,
  withMainActivity,
  withMainApplication,
} from 'expo/config-plugins'

const NIGHT = '#131114'
const FACES = ['400Regular', '500Medium', '600SemiBold', '700Bold', '800ExtraBold'] as const
const faceFile = (face: string) =>
  `./node_modules/@expo-google-fonts/bricolage-grotesque/${face}/BricolageGrotesque_${face}.ttf` as const

/** Where the app's code is updated from; without it the build takes no updates over the air. */
const updatesUrl = process.env.UPDATES_URL

/** An app that is made for a backend on this machine has to speak to it without encryption. No other may. */
const speaksPlainly = !process.env.EXPO_PUBLIC_BACKEND_URL?.startsWith('https:')

const HEALTH = ['STEPS', 'SLEEP', 'HEART_RATE', 'RESTING_HEART_RATE', 'WEIGHT', 'EXERCISE', 'DISTANCE']

const widget = (name: string, description: string, cells: [number, number], least = cells[1] * 70 - 30) => ({
  name,
  label: `Wendlow: ${name === 'RightNow' ? 'Right now' : name}`,
  description,
  minWidth: `${cells[0] * 70 - 30}dp` as const,
  minHeight: `${least}dp` as const,
  targetCellWidth: cells[0],
  targetCellHeight: cells[1],
  resizeMode: 'horizontal|vertical' as const,
  updatePeriodMillis: 1_800_000,
})

/** Puts lines of Kotlin behind a line of the native project, once. */
function putAfter(line: string, code: string, lines: string) {
  if (!code.includes(line)) throw new Error(`The native app has no line "${line.trim()}" any more`)
  return code.includes(`${line}${lines}`) ? code : code.replace(line, `${line}${lines}`)
}

/** Android asks one server for five things at a time unless it is told otherwise, and a screen would come in pieces. */
const askTogether: ConfigPlugin = (app) =>
  withMainApplication(app, (main) => {
    main.modResults.contents = putAfter(
      'super.onCreate()\n',
      main.modResults.contents,
      `
    val network = com.facebook.react.modules.network.OkHttpClientProvider
    network.setOkHttpClientFactory {
      network.createClientBuilder().dispatcher(okhttp3.Dispatcher().apply { maxRequestsPerHost = 32 }).build()
    }
`,
    )
    return main
  })

/**
 * Which link the app opens with. An app that Android has closed to save memory comes back with the link that it once began
 * with, and is told the one that was tapped now only after that: the newest counts, and an old one doesn't open again.
 * Health Connect asks in its own way why the app reads health data: the app knows that as a link to its answer.
 */
const openNewestLink: ConfigPlugin = (app) =>
  withMainActivity(app, (main) => {
    const asked = ['androidx.health.ACTION_SHOW_PERMISSIONS_RATIONALE', 'android.intent.action.VIEW_PERMISSION_USAGE']
    const methods = `
  private fun makeLink(asked: android.content.Intent) {
    if (${asked.map((action) => `asked.action == "${action}"`).join(' || ')}) {
      asked.action = android.content.Intent.ACTION_VIEW
      asked.data = android.net.Uri.parse("wendlownative://health/why")
    }
  }

  override fun onNewIntent(intent: android.content.Intent) {
    makeLink(intent)
    setIntent(intent)
    super.onNewIntent(intent)
  }

`
    const withMethods = putAfter('class MainActivity : ReactActivity() {\n', main.modResults.contents, methods)
    main.modResults.contents = putAfter(
      'override fun onCreate(savedInstanceState: Bundle?) {\n',
      withMethods,
      `    if (savedInstanceState != null) intent = android.content.Intent(android.content.Intent.ACTION_MAIN)
    makeLink(intent)
`,
    )
    return main
  })

/** What the phone draws itself, such as the buttons of its dialogs and the caret, has the colour of the app's own links. */
const accent: ConfigPlugin = (app) => {
  const { Colors, Styles } = AndroidConfig
  const light = withAndroidColors(app, (colors) => {
    Colors.assignColorValue(colors.modResults, { name: 'accent', value: '#9A4A0C' })
    return colors
  })
  const both = withAndroidColorsNight(light, (colors) => {
    Colors.assignColorValue(colors.modResults, { name: 'accent', value: '#F5B57A' })
    return colors
  })
  return withAndroidStyles(both, (styles) => {
    const place = { parent: Styles.getAppThemeGroup(), name: 'colorAccent', value: '@color/accent' }
    Styles.assignStylesValue(styles.modResults, { add: true, ...place })
    return styles
  })
}

/** The bar with the phone's buttons takes its colours when the app starts: a look that is chosen later must reach it too. */
const barsFollowLook: ConfigPlugin = (app) =>
  withMainActivity(app, (main) => {
    const withImport = putAfter(
      'import android.os.Bundle\n',
      main.modResults.contents,
      'import androidx.activity.enableEdgeToEdge\n',
    )
    main.modResults.contents = putAfter(
      'class MainActivity : ReactActivity() {\n',
      withImport,
      `
  override fun onConfigurationChanged(newConfig: android.content.res.Configuration) {
    super.onConfigurationChanged(newConfig)
    enableEdgeToEdge()
  }
`,
    )
    return main
  })

/** All that a release's check of the native app knows: with the `device_…` ones, which the app doesn't use, it ends the build. */
const PLACES = ['root', 'file', 'database', 'sharedpref', 'external']

/**
 * What lies on a phone stays there: the session, drafts and private copies. Android 12 and later set up a new phone from the
 * old one also where backups are off, unless they are told of each place.
 */
const stayOnThisPhone: ConfigPlugin = (app) => {
  const withRules = withDangerousMod(app, [
    'android',
    (project) => {
      const folder = join(project.modRequest.platformProjectRoot, 'app/src/main/res/xml')
      const none = PLACES.map((place) => `    <exclude domain="${place}" path="."/>\n`).join('')
      const rules = ['cloud-backup', 'device-transfer'].map((way) => `  <${way}>\n${none}  </${way}>\n`).join('')
      mkdirSync(folder, { recursive: true })
      writeFileSync(join(folder, 'stays_here.xml'), `<data-extraction-rules>\n${rules}</data-extraction-rules>\n`)
      return project
    },
  ])
  return withAndroidManifest(withRules, (manifest) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults)
    Object.assign($, { 'android:dataExtractionRules': '@xml/stays_here' })
    return manifest
  })
}

/** The app speaks English. On a phone in Urdu or Arabic Android would mirror its screens, but none of what moves on them. */
const fromLeftToRight: ConfigPlugin = (app) =>
  withAndroidManifest(app, (manifest) => {
    const { $ } = AndroidConfig.Manifest.getMainApplicationOrThrow(manifest.modResults)
    $['android:supportsRtl'] = 'false'
    return manifest
  })

const config: ExpoConfig = {
  name: 'Wendlow',
  slug: 'wendlow',
  version: '1.0.0',
  scheme: 'wendlownative',
  orientation: 'portrait',
  userInterfaceStyle: 'automatic',
  platforms: ['android', 'web'],
  icon: './assets/pictures/icon.png',
  runtimeVersion: { policy: 'appVersion' },
  updates: updatesUrl ? { url: updatesUrl } : { enabled: false },
  android: {
    package: 'app.wendlow',
    adaptiveIcon: { foregroundImage: './assets/pictures/icon-foreground.png', backgroundColor: NIGHT },
    googleServicesFile: process.env.GOOGLE_SERVICES_FILE,
    permissions: [
      'android.permission.ACTIVITY_RECOGNITION',
      'android.permission.POST_NOTIFICATIONS',
      'android.permission.RECEIVE_BOOT_COMPLETED',
      'android.permission.SCHEDULE_EXACT_ALARM',
      'android.permission.VIBRATE',
      ...HEALTH.map((kind) => `android.permission.health.READ_${kind}`),
      'android.permission.health.READ_HEALTH_DATA_IN_BACKGROUND',
    ],
    // The pickers and the camera of the phone itself serve: the app never roams through anybody's files. Writing them is
    // left to the packages, which ask for it where Android's camera needs it: up to Android 9.
    blockedPermissions: ['android.permission.READ_EXTERNAL_STORAGE', 'android.permission.SYSTEM_ALERT_WINDOW'],
    allowBackup: false,
  },
  web: { bundler: 'metro', output: 'single', favicon: './assets/pictures/favicon.png', name: 'Wendlow' },
  plugins: [
    ['expo-router', { root: 'src/routes', sitemap: false }],
    ['expo-splash-screen', { image: './assets/pictures/splash.png', imageWidth: 288, backgroundColor: NIGHT }],
    ['expo-notifications', { icon: './assets/pictures/notification.png', color: '#E3741C', defaultChannel: 'default' }],
    'expo-image-picker',
    ['expo-audio', { enableBackgroundPlayback: false }],
    'expo-background-task',
    'expo-sqlite',
    // A walk counts on with the screen off. The service that does it is seen and started by hand: no leave is needed
    // to look where somebody is at other times.
    ['expo-location', { isAndroidForegroundServiceEnabled: true }],
    ['expo-build-properties', { android: { minSdkVersion: 26, usesCleartextTraffic: speaksPlainly } }],
    'react-native-health-connect',
    [
      'react-native-android-widget',
      {
        fonts: FACES.map(faceFile),
        widgets: [
          // Lower than this its habits have no room between the head and the button.
          widget('Today', "Today's page and habits", [4, 2], 150),
          widget('RightNow', 'How are you, in one tap', [4, 1]),
          widget('Streak', 'Your writing streak', [2, 2]),
        ],
      },
    ],
  ],
  // The browser's code comes in the pieces that metro.pieces.js makes of it.
  experiments: { reactCompiler: true, chunking: { mode: 'granular' } },
}

export default [askTogether, openNewestLink, accent, barsFollowLook, stayOnThisPhone, fromLeftToRight].reduce(
  (app, change) => change(app),
  config,
)
