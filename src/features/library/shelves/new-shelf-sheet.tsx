import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { success } from '@/ui/haptics'
import { Sheet } from '@/ui/motion-kit'
import { Chip, PrintedButton } from '@/ui/notebook-kit'
import { ChipRow, Field, go, SheetTitle, Soft, useAction } from '@/ui/screen-kit'
import { type Niche, SUGGESTED_NICHES, toNicheSlug } from '../shelf-names'
import { shelfPath } from './shelf-rules'

const NAME_LENGTH = 40
const TOO_SHORT = 'Give the shelf a name of at least two letters.'

type Props = { visible: boolean /** These are there already. */; shelves: readonly Niche[]; onClose: () => void }

/** Opens a shelf that a person picks or names. It is there to stay once something stands on it. */
export function NewShelfSheet({ visible, shelves, onClose }: Props) {
  const [name, setName] = useState('')
  const action = useAction()
  const close = () => {
    action.say(null)
    setName('')
    onClose()
  }
  const open = (niche: Niche) => {
    success()
    close()
    go(shelfPath(niche))
  }
  const openNamed = () => {
    const niche = toNicheSlug(name)
    if (niche) open(niche)
    else void action.run('name', () => TOO_SHORT)
  }
  return (
    <Sheet
      visible={visible}
      onClose={close}
      error={action.error}
      foot={<PrintedButton label="Open this shelf" dimmed={toNicheSlug(name) === null} onPress={openNamed} />}
      style={styles.body}
    >
      <SheetTitle text="New shelf" />
      <Soft text="One thing you are into. Pick a common one or name your own." />
      <ChipRow>
        {SUGGESTED_NICHES.filter(({ niche }) => !shelves.includes(niche)).map(({ niche, label, icon }) => (
          <Chip key={niche} icon={icon} label={label} onPress={() => open(niche)} />
        ))}
      </ChipRow>
      <Field
        label="Or name your own"
        value={name}
        maxLength={NAME_LENGTH}
        autoCorrect={false}
        returnKeyType="go"
        onSubmitEditing={openNamed}
        onChangeText={(next) => {
          action.say(null)
          setName(next)
        }}
      />
    </Sheet>
  )
}

const styles = StyleSheet.create({ body: { gap: 12 } })
