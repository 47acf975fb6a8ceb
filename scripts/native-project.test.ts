import { execFileSync } from 'node:child_process'
import { copyFileSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

// What a phone grants and shows is decided in the native project's manifest, which the app's settings write.
let folder = ''
let manifest = ''

beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'wendlow-native-'))
  for (const name of ['app.config.ts', 'package.json']) copyFileSync(name, join(folder, name))
  for (const name of ['assets', 'node_modules', 'src']) symlinkSync(resolve(name), join(folder, name))
  execFileSync(
    process.execPath,
    [resolve('node_modules/expo/bin/cli'), 'prebuild', '--platform', 'android', '--no-install'],
    {
      cwd: folder,
      env: { ...process.env, CI: '1', EXPO_NO_GIT_STATUS: '1', EXPO_NO_TELEMETRY: '1', NODE_ENV: 'production' },
      stdio: 'pipe',
    },
  )
  manifest = readFileSync(join(folder, 'android/app/src/main/AndroidManifest.xml'), 'utf8')
}, 120_000)

afterAll(() => rmSync(folder, { recursive: true, force: true }))

/** Whether the manifest asks for a permission; one that is taken out again doesn't count. */
const asksFor = (name: string) =>
  new RegExp(`<uses-permission android:name="android.permission.${name}"/>`).test(manifest)

test('the phone is asked for what the app uses, and never for its files or where it is all day', () => {
  const used = [
    'ACCESS_FINE_LOCATION',
    'ACTIVITY_RECOGNITION',
    'FOREGROUND_SERVICE_LOCATION',
    'POST_NOTIFICATIONS',
    'RECEIVE_BOOT_COMPLETED',
    'SCHEDULE_EXACT_ALARM',
    'VIBRATE',
  ]
  const health = ['STEPS', 'SLEEP', 'HEART_RATE', 'WEIGHT', 'EXERCISE'].map((kind) => `health.READ_${kind}`)
  expect([...used, ...health].filter((name) => !asksFor(name))).toEqual([])
  const never = ['READ_EXTERNAL_STORAGE', 'WRITE_EXTERNAL_STORAGE', 'SYSTEM_ALERT_WINDOW', 'ACCESS_BACKGROUND_LOCATION']
  expect(never.filter(asksFor)).toEqual([])
  // The camera of Android 8 and 9 takes no photo without it.
  expect(manifest).toMatch(/WRITE_EXTERNAL_STORAGE" android:maxSdkVersion="32"/)
})

test('neither a backup nor a new phone is given what lies on this one', () => {
  expect(manifest).toContain('android:allowBackup="false"')
  const [, rules] = /android:dataExtractionRules="@xml\/(\w+)"/.exec(manifest) ?? []
  const kept = readFileSync(join(folder, `android/app/src/main/res/xml/${rules}.xml`), 'utf8')
  expect(kept.match(/(?<=<exclude domain=")(file|database)"/g)).toHaveLength(4)
})

test('notifications have their channel, links open the app, and the widgets stand ready', () => {
  expect(manifest).toContain('default_notification_channel_id" android:value="default"')
  expect(manifest).toContain('<data android:scheme="wendlownative"/>')
  expect(manifest.match(/(?<=<receiver android:name="\.widget\.)\w+/g)?.sort()).toEqual(['RightNow', 'Streak', 'Today'])
  expect(manifest).toContain('androidx.health.ACTION_SHOW_PERMISSIONS_RATIONALE')
})

test('a phone in Urdu or Arabic mirrors no screen', () => {
  expect(manifest).toContain('android:supportsRtl="false"')
})
