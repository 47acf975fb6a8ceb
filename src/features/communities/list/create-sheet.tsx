import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { ButtonRow } from '@/ui/foot'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, SheetTitle, TextBox, useAction } from '@/ui/screen-kit'
import { told } from '../told'
import type { Community } from '../types'
import { isNamed, slugOf, typedSlug } from './list-rules'
import { createCommunity } from './list-store'

const EMPTY = { name: '', slug: '', about: '', niche: '', kind: 'topic' as Community['kind'] }
const KINDS = [
  { kind: 'topic', label: 'Topic' },
  { kind: 'support', label: 'Peer support' },
] as const

type Props = { uid: string; visible: boolean; onClose: () => void; onCreated: (slug: string) => void }

/** For staff: makes a community, whose owner they are then. */
export function CreateSheet({ uid, visible, onClose, onCreated }: Props) {
  const key = `wendlow:community:draft:make:${uid}`
  const draft = useDraft(key, EMPTY)
  const action = useAction({ form: key, shown: visible })
  const { name, slug: typed, about, niche, kind } = draft.value
  const slug = (typed || slugOf(name)).slice(0, 32)
  const isBusy = action.busy !== null
  const change = (part: Partial<typeof EMPTY>) => {
    action.say(null)
    draft.change(part)
  }

  const create = () => {
    const write = async () => {
      const answer = await draft.save((words) => createCommunity(uid, { ...words, slug }))
      if (answer.state === 'failed' && answer.why === 'taken') return 'That short name is taken. Try another.'
      return told(Promise.resolve(answer), 'Could not create it. Check your connection and try again.')
    }
    void action.run('create', write, { close: onClose, open: () => onCreated(slug) })
  }

  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      error={action.error}
      foot={
        <ButtonRow>
          <QuietButton label="Cancel" disabled={isBusy} onPress={onClose} />
          <PrintedButton label="Create" disabled={!isNamed(name, slug)} loading={isBusy} onPress={create} />
        </ButtonRow>
      }
    >
      <SheetTitle text="New community" />
      <View style={styles.fields}>
        <TextBox
          value={name}
          onChangeText={(text) => change({ name: text })}
          placeholder="Name, e.g. Night Owls"
          maxLength={40}
        />
        <TextBox
          value={typed}
          onChangeText={(text) => change({ slug: typedSlug(text) })}
          placeholder={`Short name: ${slugOf(name) || 'night_owls'}`}
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={32}
        />
        <TextBox
          multiline
          value={about}
          onChangeText={(text) => change({ about: text })}
          placeholder="One line about it"
          maxLength={500}
        />
        <TextBox
          value={niche}
          onChangeText={(text) => change({ niche: typedSlug(text) })}
          placeholder="Library niche to suggest it for (optional)"
          autoCapitalize="none"
          autoCorrect={false}
          maxLength={30}
        />
        <ChipRow>
          {KINDS.map((one) => (
            <Chip
              key={one.kind}
              label={one.label}
              selected={kind === one.kind}
              onPress={() => change({ kind: one.kind })}
            />
          ))}
        </ChipRow>
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({ fields: { gap: 12, marginTop: 14 } })
