import { run } from './run.ts'

/** Runs a command of Expo's for a project in this folder, quietly unless it fails. */
export async function expo(folder: string, ...args: string[]): Promise<void> {
  const env = { CI: '1', EXPO_NO_TELEMETRY: '1', EXPO_OFFLINE: '1', NODE_ENV: 'production' }
  const { ok, said } = await run('node_modules/expo/bin/cli', args, { env, cwd: folder })
  if (!ok) throw new Error(`expo ${args.join(' ')} failed:\n${said}`)
}
