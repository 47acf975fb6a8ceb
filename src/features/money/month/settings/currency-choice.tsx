/*
 * Shows the currency chips and saves the pressed one through the settings it is handed.
 */
import { View } from 'react-native'
import { ErrorLine, SheetTitle, Soft } from '@/ui/screen-kit'
import { CurrencyChips } from '../../currency-chips'
import type { Settings } from '../use-settings'

const LINE = 'You can change it any time. Each entry keeps its own currency.'
const KEY = 'currency:'

type Props = {
  title: string
  settings: Settings
  /** Another one was chosen, or the same once more. */
  onChosen?: () => void
}

/** In which currency one adds from now on. */
export function CurrencyChoice({ title, settings, onChosen }: Props) {
  const { busy, prefs } = settings
  // While 'currency:EUR' is busy, EUR shows as the value already; another key, like 'reminder',
  // gives null and leaves the stored one.
  const saving = busy?.startsWith(KEY) ? busy.slice(KEY.length) : null
  // The current currency needs no write, so onChosen is called at once.
  const pick = (code: string) =>
    code === prefs?.currency ? onChosen?.() : void settings.chooseCurrency(code, onChosen)
  return (
    <View style={{ gap: 14 }}>
      <SheetTitle text={title} />
      <CurrencyChips value={saving ?? prefs?.currency ?? null} saving={saving} disabled={busy !== null} onPick={pick} />
      <Soft text={LINE} />
      <ErrorLine text={settings.currencyError} />
    </View>
  )
}
