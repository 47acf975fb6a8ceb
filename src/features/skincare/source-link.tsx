import { openUrl } from '@/platform/links'
import { LinkText } from '@/ui/screen-kit'
import type { GuidanceSource } from './skin-words'

/** The page that a piece of guidance comes from. */
export const SourceLink = ({ source: { name, url } }: { source: GuidanceSource }) => (
  <LinkText label={`Source: ${name}`} onPress={() => openUrl(url).catch(() => {})} />
)
