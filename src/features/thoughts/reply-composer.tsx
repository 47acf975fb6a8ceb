import { StyleSheet, View } from 'react-native'
import { MEMBER_HINT_THOUGHT } from '@/features/communities/names'
import { useComposer } from '@/features/communities/shared/use-composer'
import { useNameless } from '@/features/communities/shared/use-nameless'
import { FieldsShut } from '@/ui/fields-shut'
import { Composer, Soft } from '@/ui/screen-kit'
import { MemberToggle } from '@/ui/theme-kit'
import { addThoughtReply, type Thought, type ThoughtReply } from './thoughts-store'

type Props = { uid: string; thought: Thought; replies: readonly ThoughtReply[] }

export const replyKey = (uid: string, thought: string) => `wendlow:thoughts:draft:reply:${uid}:${thought}`

/** Answers a thought, for everybody. Whoever posted it as a member answers as one, unless they choose otherwise. */
export function ReplyComposer({ uid, thought, replies }: Props) {
  const isMemberThought = thought.mine && thought.is_anonymous
  const nameless = useNameless(isMemberThought, replies)
  const composer = useComposer({
    uid,
    table: 'thought_comments',
    key: replyKey(uid, thought.id),
    initial: { text: '', anon: null as boolean | null },
    standsByList: true,
    failed: {
      // Nobody answers a thought that they can't read, such as one that was deleted meanwhile.
      'row-level security': "This thought isn't here any more. Your words are still here.",
      otherwise: 'Not sent. Your words are safe here. Try again.',
    },
    send: (id, { text, anon }) => addThoughtReply(id, { uid, thought: thought.id, text, anon: nameless.sent(anon) }),
  })
  const { text } = composer.words
  const anon = nameless.shown(composer.words.anon)
  return (
    <>
      <Composer
        value={text}
        onChangeText={(next) => composer.change({ text: next })}
        placeholder="Reply publicly…"
        maxLength={4000}
        sending={composer.sending}
        input={composer.input}
        error={composer.error}
        above={
          <FieldsShut value={composer.sending}>
            <View style={styles.above}>
              <MemberToggle
                on={anon}
                onChange={(on) => composer.change({ anon: on })}
                note={anon ? MEMBER_HINT_THOUGHT : undefined}
              />
              {isMemberThought && !anon && <Soft size={13} text="This reply will show your name." />}
            </View>
          </FieldsShut>
        }
        onSend={() => void composer.send()}
      />
      {composer.termsSheet}
    </>
  )
}

const styles = StyleSheet.create({ above: { gap: 4 } })
