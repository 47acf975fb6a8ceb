/*
 * Draws the credits as one card per section, then a last card with the packages and the MIT text.
 * Licences picks the sections, CreditLines draws one work, and LinkLine its link if there is one.
 * All the content comes from the credits module, so a new work needs no change here.
 */
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { openUrl } from '@/platform/links'
import { tap } from '@/ui/haptics'
import { Icon } from '@/ui/icon'
import { rise } from '@/ui/motion/tokens'
import { Card, CardHead, PageHeader } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Pressable } from '@/ui/pressable'
import { goBack, Soft } from '@/ui/screen-kit'
import { CREDITS, type Credit, MIT, PACKAGES } from './credits'

/** Whose work the app is made with. */
export function Licences() {
  const look = useNotebook()
  // A section without usedAt, such as Emoji, is always shown. Food names '/food' and is shown only
  // where the app has that path.
  const sections = CREDITS.filter(({ usedAt }) => !usedAt || hasPath(usedAt))
  const words = face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })
  // The cards enter one after another by their place. With six sections they take 0 to 5, and the
  // software card takes 6 through sections.length, so it stays last however many were left out.
  return (
    <Page header={<PageHeader eyebrow="Settings" title="Licences and credits" onBack={() => goBack('/settings')} />}>
      <Text style={[words, styles.intro]}>
        Wendlow is made with other people's work. Here is whose, and on what terms.
      </Text>
      {sections.map(({ title, credits }, place) => (
        <Animated.View key={title} entering={rise(place)}>
          <Card>
            <CardHead title={title} />
            {credits.map((credit, at) => (
              <CreditLines key={credit.name} credit={credit} first={at === 0} />
            ))}
          </Card>
        </Animated.View>
      ))}
      <Animated.View entering={rise(sections.length)}>
        <Card>
          <CardHead title="Open source software" />
          <Text style={words}>Each of these is under the MIT License, copyright its authors:</Text>
          <Text style={[face(look, 'medium', 13.5, { lineHeight: 21 }), styles.under]}>{PACKAGES.join('\n')}</Text>
          <Text role="heading" aria-level={2} style={[kicker(look), styles.licence]}>
            The MIT License
          </Text>
          <Text style={face(look, 'regular', 12.5, { color: look.inkSoft, lineHeight: 18 })}>{MIT}</Text>
        </Card>
      </Animated.View>
    </Page>
  )
}

/**
 * All but the first credit get a line above, with 12 of space on either side of it. The line's
 * colour comes from the current look, so it is set here and not in the stylesheet.
 */
function CreditLines({ credit, first }: { credit: Credit; first: boolean }) {
  const look = useNotebook()
  return (
    <View style={[styles.credit, !first && [styles.next, { borderTopColor: look.line }]]}>
      <Text style={face(look, 'bold', 15.5, { lineHeight: 21 })}>{credit.name}</Text>
      <Soft text={credit.line} />
      {credit.link && <LinkLine {...credit.link} />}
    </View>
  )
}

function LinkLine({ label, url }: { label: string; url: string }) {
  const look = useNotebook()
  return (
    <Pressable
      role="link"
      aria-label={`Open ${label}`}
      hitSlop={{ top: 8, bottom: 8, left: 8, right: 8 }}
      onPress={() => {
        // The tap is felt at once and doesn't wait for the page to open.
        tap()
        // If the link can't be opened, the press ends quietly instead of leaving an unhandled
        // rejection.
        openUrl(url).catch(() => {})
      }}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      <Text style={face(look, 'semibold', 13.5, { flexShrink: 1, color: look.amberText, lineHeight: 19 })}>
        {label}
      </Text>
      <Icon name="open-outline" size={14} color={look.amberText} />
    </Pressable>
  )
}

/**
 * alignSelf keeps a link as wide as its words, so that the empty space to its right doesn't open
 * it.
 */
const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  credit: { gap: 2 },
  next: { borderTopWidth: 1, paddingTop: 12, marginTop: 12 },
  link: { flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start', gap: 5, marginTop: 4 },
  pressed: { opacity: 0.6 },
  under: { marginTop: 8 },
  licence: { marginTop: 16, marginBottom: 8 },
})
