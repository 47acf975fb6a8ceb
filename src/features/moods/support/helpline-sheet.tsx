import { StyleSheet, View } from 'react-native'
import { useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { openUrl } from '@/platform/links'
import { tap } from '@/ui/haptics'
import { Icon, type IconName } from '@/ui/icon'
import { PressableScale } from '@/ui/motion/press'
import { QuietButton } from '@/ui/notebook/quiet-button'
import { BottomSheet } from '@/ui/theme/sheet'
import { type Helpline, helpFor } from './helplines'

type Props = {
  visible: boolean
  onClose: () => void
  title?: string
  intro?: string
  closeLabel?: string
}

/** Whom to call or write to in a crisis, where the phone is. */
export function HelplineSheet({ visible, onClose, ...words }: Props) {
  return (
    <BottomSheet visible={visible} onClose={onClose}>
      <Help onClose={onClose} {...words} />
    </BottomSheet>
  )
}

function Help({
  onClose,
  title = "You're not alone",
  intro = 'If you might act on thoughts of harming yourself, please talk to someone now. These are free and confidential.',
  closeLabel = 'Back',
}: Omit<Props, 'visible'>) {
  const look = useNotebook()
  const { lines, emergency, note } = helpFor()
  return (
    <View style={styles.column}>
      <View style={[styles.heart, { backgroundColor: look.raised, borderColor: look.line }]}>
        <Icon name="heart-outline" size={24} color={look.ink} />
      </View>
      <Text role="heading" aria-level={2} style={[styles.title, { color: look.ink }]}>
        {title}
      </Text>
      <Text style={[styles.intro, { color: look.inkSoft }]}>{intro}</Text>

      <View style={[styles.emergency, { backgroundColor: look.raised }]}>
        <Icon name="alert-circle-outline" size={20} color={look.ink} />
        <Text style={[styles.urgent, { color: look.ink }]}>{emergency.label}</Text>
        {emergency.url && <Pill strong label="Call" url={emergency.url} />}
      </View>
      {note && <Text style={[styles.small, { color: look.inkSoft }]}>{note}</Text>}

      {lines.map((line) => (
        <LineCard key={line.name} {...line} />
      ))}

      <Text style={[styles.small, { color: look.inkSoft }]}>
        Wendlow is not a crisis service. People here care, but they are not professionals.
      </Text>
      <QuietButton label={closeLabel} onPress={onClose} />
    </View>
  )
}

function LineCard({ name, line, actions }: Helpline) {
  const look = useNotebook()
  return (
    <View style={[styles.card, { borderColor: look.line }]}>
      <Text style={[styles.name, { color: look.ink }]}>{name}</Text>
      <Text style={[styles.line, { color: look.inkSoft }]}>{line}</Text>
      {actions.length > 0 && (
        <View style={styles.actions}>
          {actions.map((action) => (
            <Pill key={action.url} {...action} />
          ))}
        </View>
      )}
    </View>
  )
}

function glyphOf(url: string): IconName {
  if (url.startsWith('tel:')) return 'call-outline'
  return url.startsWith('sms:') ? 'chatbubble-outline' : 'open-outline'
}

function Pill({ label, url, strong = false }: { label: string; url: string; strong?: boolean }) {
  const look = useNotebook()
  const ink = strong ? look.amberInk : look.amberText
  const ground = look.isNight ? look.raised : look.amberTint
  return (
    <PressableScale
      scaleTo={0.94}
      hitSlop={4}
      onPress={() => {
        tap()
        // A phone without anything that can call keeps the number on the screen.
        openUrl(url).catch(() => {})
      }}
      style={[styles.pill, { backgroundColor: strong ? look.amber : ground }]}
    >
      <Icon name={glyphOf(url)} size={15} color={ink} />
      <Text style={[styles.pillText, { color: ink }]}>{label}</Text>
    </PressableScale>
  )
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  heart: {
    width: 52,
    height: 52,
    borderRadius: 26,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
  },
  title: { fontSize: 21, lineHeight: 26, fontWeight: '700', letterSpacing: -0.3, textAlign: 'center' },
  intro: { fontSize: 15, lineHeight: 21, textAlign: 'center' },
  emergency: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 14, borderRadius: 14 },
  urgent: { flex: 1, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  small: { fontSize: 13, lineHeight: 18 },
  card: { borderWidth: 1, borderRadius: 14, padding: 14, gap: 4 },
  name: { fontSize: 15, lineHeight: 20, fontWeight: '700' },
  line: { fontSize: 14, lineHeight: 20 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginTop: 8 },
  pill: {
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: 36,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 999,
  },
  pillText: { flexShrink: 1, fontSize: 14, lineHeight: 18, fontWeight: '600' },
})
