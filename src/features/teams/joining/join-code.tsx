import { StyleSheet, View } from 'react-native'
import { inTime } from '@/core/data/in-time'
import type { Load } from '@/core/data/use-load'
import { face, kicker, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { shareText } from '@/platform/share'
import { AsWritten } from '@/platform/shared-page'
import { QuietButton, Rule } from '@/ui/notebook-kit'
import { ErrorLine, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import { loadInviteCode, makeInviteCode, turnOffInviteCode } from '../joining-store'

type Code = { state: 'ready'; value: string | null } | { state: 'missing' }
type Props = { visionId: string; title: string; load: Load<Code>; onRetry: () => Promise<unknown> }

/** Nothing closes, but whoever left and came back finds it at work until the old code is gone there, too. */
const stay = () => null

/** The code with which anybody joins a goal: to make, send, change and turn off. */
export function JoinCode({ visionId, title, load, onRetry }: Props) {
  const look = useNotebook()
  const action = useAction({ form: `team code ${visionId}` })
  const code = load.data?.state === 'ready' ? load.data.value : null
  const busy = action.busy !== null
  const show = (value: string | null) => load.change(() => ({ state: 'ready', value }))

  const make = () =>
    void action.run(
      'make',
      async () => {
        const made = await makeInviteCode(visionId)
        if (made) show(made)
        // One may have been made though the answer got lost: the code that is shown would open nothing then.
        else await load.reload()
        return made !== null
      },
      { failed: "Couldn't make a code. Check your connection and try again.", close: stay },
    )
  const turnOff = () =>
    void action.run(
      'off',
      async () => {
        const off = await turnOffInviteCode(visionId)
        if (off.state === 'ready') show(null)
        return off
      },
      { failed: "Couldn't turn the code off. Check your connection and try again.", close: stay },
    )
  const share = async () => {
    // The one on the screen may have ended on another phone. A browser shares only what was pressed a moment ago.
    const now = await inTime(loadInviteCode(visionId), { ms: 4000 }).catch(() => null)
    const holds = now?.state === 'ready' ? now.value : code
    if (holds !== code) void load.reload()
    if (holds === null) return
    await shareText(
      `Join "${title}" with me on Wendlow. Open Team goals, tap Have a join code, and type ${holds}.`,
    ).catch(() => {})
  }

  return (
    <View style={styles.part}>
      <Rule />
      <Text role="heading" aria-level={3} style={kicker(look)}>
        Join code
      </Text>
      {load.failed && !load.savedAt && <LoadError compact title="Couldn't load the join code" onRetry={onRetry} />}
      {code ? (
        <>
          <Text
            selectable
            aria-label={`Join code ${code.split('').join(' ')}`}
            style={face(look, 'bold', 24, { lineHeight: 32, letterSpacing: 4, fontVariant: ['tabular-nums'] })}
          >
            <AsWritten>{code}</AsWritten>
          </Text>
          <Soft size={13.5} text="Anyone with this code can join as a member. A new code stops this one working." />
          <View style={styles.buttons}>
            <QuietButton label="Share" icon="share-outline" disabled={busy} onPress={() => void share()} />
            <QuietButton label={busy ? 'Working…' : 'New code'} disabled={busy} onPress={make} />
            <QuietButton label="Turn off" disabled={busy} onPress={turnOff} />
          </View>
        </>
      ) : (
        // Until it is known whether there is one, a new code could end it.
        (load.data || !load.failed) && (
          <>
            <Soft size={13.5} text="A code you can send to people, so they can join as members without an invite." />
            <QuietButton
              label="Make a join code"
              loading={busy}
              disabled={!load.data}
              onPress={make}
              style={styles.make}
            />
          </>
        )
      )}
      <ErrorLine text={action.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  part: { gap: 10 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  make: { alignSelf: 'flex-start' },
})
