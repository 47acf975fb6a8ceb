import { Fragment } from 'react'
import { StyleSheet } from 'react-native'
import { useUserId } from '@/core/session/session'
import { Card, PageHeader, QuietButton, Rule } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ErrorLine, Field, goBack, SectionLabel, Soft } from '@/ui/screen-kit'
import { avoidedOnShelf } from '../avoid-rules'
import { AVOID_NOTE_MAX, AVOID_WORD_MAX } from '../avoid-store'
import { useProducts } from '../products-store'
import { type AvoidList, useAvoidList } from './use-avoid-list'
import { WordRow } from './word-row'

/** Words that somebody wants to keep off their skin, and where they stand on their shelf. */
export default function AvoidScreen() {
  const uid = useUserId()
  const list = useAvoidList(uid)
  const products = useProducts(uid)
  const shelf = products.data?.state === 'ready' ? products.data.value : null
  const { load, words } = list
  return (
    <Page
      header={<PageHeader title="Avoid list" onBack={() => goBack('/skincare')} />}
      load={{ ...load, refresh: () => Promise.all([load.refresh(), products.reload()]) }}
    >
      {!words ? (
        <Card>
          <Soft text="Your avoid list isn't ready on your account yet. It'll appear here soon." />
        </Card>
      ) : (
        <>
          <Soft
            text="Things you'd rather keep off your skin, in your own words. Wendlow only looks for them in what you type for each product (its name and ingredients) and in what you choose under What's in it."
            style={styles.intro}
          />
          <AddCard list={list} />
          <SectionLabel text="Your words" />
          <Card>
            {words.length === 0 && <Soft text="Nothing on your list yet. Words you add will show here." />}
            {words.map((word, place) => (
              <Fragment key={word.id}>
                {place > 0 && <Rule />}
                <WordRow word={word} list={list} />
              </Fragment>
            ))}
          </Card>
          <ErrorLine text={list.removing.error} />
          {shelf && words.length > 0 && <OnShelf lines={avoidedOnShelf(words, shelf)} />}
          <Soft size={13} text="Private to you. Wendlow never gives skin advice." style={styles.foot} />
        </>
      )}
    </Page>
  )
}

function AddCard({ list: { form, write, adding, add } }: { list: AvoidList }) {
  return (
    <Card>
      <Field
        label="Word"
        placeholder="A word from a label"
        maxLength={AVOID_WORD_MAX}
        autoCapitalize="none"
        autoCorrect={false}
        value={form.word}
        editable={adding.busy === null}
        onChangeText={(word) => write({ word })}
      />
      <Field
        multiline
        label="Note"
        placeholder="Why, in your words. Optional."
        maxLength={AVOID_NOTE_MAX}
        value={form.note}
        editable={adding.busy === null}
        onChangeText={(note) => write({ note })}
      />
      <ErrorLine text={adding.error} />
      <QuietButton
        icon="add"
        label="Add"
        loading={adding.busy !== null}
        disabled={form.word.trim() === ''}
        onPress={add}
        style={styles.add}
      />
    </Card>
  )
}

function OnShelf({ lines }: { lines: string[] }) {
  return (
    <>
      <SectionLabel text="On your shelf" />
      <Card style={styles.lines}>
        {lines.length === 0 && <Soft text="Nothing on your shelf mentions these words, in what you typed or picked." />}
        {lines.map((line) => (
          <Soft key={line} text={line} />
        ))}
      </Card>
    </>
  )
}

const styles = StyleSheet.create({
  intro: { marginBottom: 14 },
  add: { alignSelf: 'flex-start' },
  lines: { gap: 8 },
  foot: { textAlign: 'center', marginTop: 4 },
})
