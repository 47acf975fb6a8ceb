import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { typedWords } from '@/features/safety/typed-words'
import { Chip, PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ChipRow, ErrorLine, goBack, Soft, TextBox, useAction } from '@/ui/screen-kit'
import { Notice } from '@/ui/theme-kit'
import { StaffPage } from '../staff-page'
import { addWords, LISTS, type ListName, loadWords, STARTER_CRISIS, turnWord } from './words-store'

/** The words that make a community's post wait, or show its author helplines. */
export default function WordsScreen() {
  return (
    <StaffPage title="Word lists" eyebrow="Admin" permission="safety.words">
      {() => <Lists />}
    </StaffPage>
  )
}

function Lists() {
  const load = useLoad('staff-words', loadWords, ['safety_keywords'])
  const [list, setList] = useState<ListName>('crisis_signal')
  const [typed, setTyped] = useState('')
  const action = useAction({ perKey: true })
  const all = load.data?.state === 'ready' ? load.data.value : null
  const words = all?.filter(({ category }) => category === list) ?? []

  const add = (added: string[], after?: () => void) => {
    if (added.length === 0) return
    void action.run('add', () => addWords(added, list), { after }).then(load.reload)
  }
  const turn = (word: string, active: boolean) =>
    void action.run(word, () => turnWord(word, active), {
      failed: 'Could not change that. Try again.',
      feel: 'tap',
      after: () =>
        load.change((now) =>
          withValue(now, (rows) => rows.map((row) => (row.word === word ? { ...row, active } : row))),
        ),
    })
  const isEmptyCrisis = list === 'crisis_signal' && words.length === 0

  return (
    <Page
      header={<PageHeader title="Word lists" eyebrow="Admin" onBack={() => goBack('/admin')} />}
      load={load}
      failed="Couldn't load the word lists"
    >
      <Soft text="Checked on every community post and reply" style={styles.line} />
      <ChipRow style={styles.line}>
        {Object.entries(LISTS).map(([name, { label }]) => (
          <Chip key={name} label={label} selected={name === list} onPress={() => setList(name as ListName)} />
        ))}
      </ChipRow>
      {all && (
        <>
          <Soft text={LISTS[list].hint} style={styles.line} />
          {isEmptyCrisis && (
            <Notice
              icon="list-outline"
              text={`A starter list is ready for your review: ${STARTER_CRISIS.join(', ')}.`}
              action="Add the starter list"
              onAction={() => add(STARTER_CRISIS)}
            />
          )}
          <TextBox
            aria-label="New words"
            placeholder="A word or phrase, or several separated by commas"
            multiline
            autoCapitalize="none"
            autoCorrect={false}
            value={typed}
            onChangeText={setTyped}
          />
          <PrintedButton
            small
            wide
            label="Add"
            style={styles.add}
            loading={action.isBusy('add')}
            disabled={typed.trim() === ''}
            onPress={() => add(typedWords(typed), () => setTyped(''))}
          />
          <ErrorLine text={action.error} />
          <ChipRow>
            {words.map(({ word, active }) => (
              <Chip
                key={word}
                label={active ? word : `${word} (off)`}
                selected={active}
                disabled={action.isBusy(word)}
                onPress={() => turn(word, !active)}
              />
            ))}
          </ChipRow>
          {words.length > 0 ? (
            <Soft
              text="Tap a word to switch it off or on. Words are never deleted, so the log stays whole."
              style={styles.add}
            />
          ) : (
            !isEmptyCrisis && <Soft text="No words in this list yet." />
          )}
        </>
      )}
    </Page>
  )
}

const styles = StyleSheet.create({
  line: { marginBottom: 12 },
  add: { marginTop: 10, marginBottom: 12 },
})
