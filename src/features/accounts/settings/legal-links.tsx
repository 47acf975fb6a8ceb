/*
 * Lists the legal pages whose addresses the build was given, each as a row that opens outside the
 * app. Expo fills in the EXPO_PUBLIC_ variables by their full written names, so they can't be
 * looked up by a computed key.
 */
import { openUrl } from '@/platform/links'
import { Card } from '@/ui/notebook-kit'
import { SectionLabel } from '@/ui/screen-kit'
import { LinkRow } from './link-row'

/** Where a build's legal pages are (README, "Settings of a build"). */
export const LEGAL_LINKS = [
  { label: 'Privacy policy', url: process.env.EXPO_PUBLIC_PRIVACY_URL || '' },
  { label: 'Consumer health data policy', url: process.env.EXPO_PUBLIC_HEALTH_DATA_URL || '' },
  { label: 'Terms', url: process.env.EXPO_PUBLIC_TERMS_URL || '' },
]

export function LegalLinks() {
  const links = LEGAL_LINKS.filter(({ url }) => url)
  // No heading without rows.
  if (links.length === 0) return null
  return (
    <>
      <SectionLabel text="Privacy and terms" />
      <Card>
        {links.map(({ label, url }) => (
          <LinkRow key={label} label={label} icon="open-outline" onPress={() => openUrl(url).catch(() => {})} />
        ))}
      </Card>
    </>
  )
}
