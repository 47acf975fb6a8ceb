import { Suspense, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useLoad } from '@/core/data/use-load'
import { lazy } from '@/core/lazy'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { acceptTerms, GUIDELINES, termsAccepted } from '@/features/safety/guidelines'
import { ButtonRow } from '@/ui/foot'
import { tap } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { TickMark } from '@/ui/notebook/tick-mark'
import { PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { confirmSupport, joinCommunity, loadPrefs, supportReady } from '../community-store'
import { keepUnder16 } from '../list/under-16'
import { told } from '../told'
import type { Community } from '../types'

const HelplineSheet = lazy(() =>
  import('@/features/moods/support/helpline-sheet').then((file) => ({ default: file.HelplineSheet })),
)

type Step = 'support' | 'terms' | 'rules'

const NOT_SAVED = 'Could not save that. Check your connection and try again.'

/** What can't be told is left to the server's answer on joining. */
const afterNote = async (uid: string): Promise<Step> => ((await termsAccepted(uid)) === false ? 'terms' : 'rules')

async function firstStep(uid: string, { kind }: Community): Promise<Step> {
  if (kind === 'support') {
    const prefs = await loadPrefs(uid)
    if (prefs.state !== 'ready' || !supportReady(prefs.value)) return 'support'
  }
  return afterNote(uid)
}

type Props = {
  uid: string
  community: Community
  /** When it was opened: each time begins anew, also on a later visit to the page. */
  opening: number
  visible: boolean
  onClose: () => void
}

/** Joins a community, after what has to be read first. */
export function JoinSheet({ uid, community, opening, visible, onClose }: Props) {
  const look = useNotebook()
  const action = useAction({ shown: visible })
  const first = useLoad(visible ? `join:${uid}:${community.id}:${opening}` : null, () => firstStep(uid, community))
  const [moved, setMoved] = useState<{ opening: number; step?: Step; isOld?: boolean; helps?: boolean }>({ opening })
  const now = moved.opening === opening ? moved : { opening }
  const step = now.step ?? first.data
  const isBusy = action.busy !== null
  const move = (part: Partial<typeof moved>) =>
    setMoved((last) => ({ ...(last.opening === opening ? last : {}), ...part, opening }))
  const close = () => {
    if (isBusy) return
    action.say(null)
    onClose()
  }

  const understand = () => {
    let next: Step = 'rules'
    const write = async () => {
      const answer = await confirmSupport(uid)
      if (answer.state === 'ready') next = await afterNote(uid)
      return answer
    }
    void action.run('support', write, { failed: NOT_SAVED, feel: 'none', after: () => move({ step: next }) })
  }
  const agree = () => void action.run('terms', acceptTerms, { failed: NOT_SAVED, after: () => move({ step: 'rules' }) })
  const join = async () => {
    let back: Step | null = null
    const write = async () => {
      const answer = await joinCommunity(community.id)
      if (answer.state === 'failed' && answer.message.includes('community:terms')) back = 'terms'
      if (answer.state === 'failed' && answer.message.includes('community:support_opt_in')) back = 'support'
      return told(Promise.resolve(answer), 'Could not join right now. Check your connection and try again.')
    }
    await action.run('join', write, { close: onClose })
    if (back) {
      action.say(null)
      move({ step: back })
    }
  }

  const foot =
    step === 'support' ? (
      <ButtonRow>
        <QuietButton
          label="I'm under 16"
          disabled={isBusy}
          onPress={async () => {
            await keepUnder16(uid)
            close()
          }}
        />
        <PrintedButton label="I understand" disabled={!now.isOld} loading={isBusy} onPress={understand} />
      </ButtonRow>
    ) : step ? (
      <ButtonRow>
        <QuietButton label="Not now" disabled={isBusy} onPress={close} />
        <PrintedButton
          label={step === 'terms' ? 'I agree' : "I'll follow these"}
          loading={isBusy}
          onPress={step === 'terms' ? agree : () => void join()}
        />
      </ButtonRow>
    ) : undefined

  return (
    <>
      <Sheet visible={visible} onClose={close} error={action.error} foot={foot}>
        {!step && <ActivityIndicator color={look.inkSoft} style={styles.waiting} />}
        {step === 'support' && (
          <>
            <SheetTitle text="Before you open peer support" />
            <Text style={face(look, 'regular', 15.5, { marginTop: 10, lineHeight: 23 })}>
              Peer support is people like you, not professionals. It is not a crisis service. If you might act on
              thoughts of harming yourself, call your local emergency number or a helpline now.
            </Text>
            <QuietButton
              icon="heart-outline"
              label="See helplines"
              onPress={() => move({ helps: true })}
              style={styles.help}
            />
            <Pressable
              role="checkbox"
              aria-checked={!!now.isOld}
              aria-label="I am 16 or older"
              onPress={() => {
                tap()
                move({ isOld: !now.isOld })
              }}
              style={styles.age}
            >
              <TickMark state={now.isOld ? 'done' : 'todo'} />
              <Text style={face(look, 'medium', 15.5, { flex: 1, lineHeight: 22 })}>I am 16 or older</Text>
            </Pressable>
          </>
        )}
        {step === 'terms' && (
          <>
            <SheetTitle text="Community guidelines" />
            <Soft text="Once, before you post anywhere others can see." style={styles.intro} />
            <Numbered rules={GUIDELINES} />
          </>
        )}
        {step === 'rules' && (
          <>
            <SheetTitle text={community.name} />
            {(community.welcome || community.about) !== '' && (
              <Text style={face(look, 'regular', 15.5, { marginTop: 8, lineHeight: 23 })}>
                {community.welcome || community.about}
              </Text>
            )}
            <View style={styles.intro} />
            <Numbered rules={community.rules} />
            {community.kind === 'support' && (
              <Soft
                size={13}
                text="Every post here carries how you feel. Messages from support spaces are off, to keep everyone safe."
              />
            )}
          </>
        )}
      </Sheet>
      <Suspense fallback={null}>
        {now.helps !== undefined && <HelplineSheet visible={now.helps} onClose={() => move({ helps: false })} />}
      </Suspense>
    </>
  )
}

function Numbered({ rules }: { rules: { title: string; body: string }[] }) {
  const look = useNotebook()
  return rules.map(({ title, body }, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two rules may have the same title, and none moves here
    <View key={at} style={styles.rule}>
      <Text style={face(look, 'semibold', 15, { minWidth: 14, color: look.inkSoft, lineHeight: 21 })}>{at + 1}</Text>
      <View style={styles.words}>
        <Text style={face(look, 'semibold', 15, { lineHeight: 21 })}>{title}</Text>
        {body !== '' && <Text style={face(look, 'regular', 14, { color: look.inkSoft, lineHeight: 20 })}>{body}</Text>}
      </View>
    </View>
  ))
}

const styles = StyleSheet.create({
  waiting: { marginVertical: 40 },
  help: { alignSelf: 'flex-start', marginTop: 14 },
  age: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 52, marginTop: 8 },
  intro: { marginTop: 6, marginBottom: 12 },
  rule: { flexDirection: 'row', gap: 12, marginBottom: 14 },
  words: { flex: 1, gap: 2 },
})
