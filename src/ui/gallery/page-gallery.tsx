import { useState } from 'react'
import { View } from 'react-native'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { ButtonRow } from '@/ui/foot'
import { ListPage } from '@/ui/list-page'
import { Sheet } from '@/ui/motion-kit'
import { Card, PageHeader, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { Chip, ChipRow, Composer, Field, LinkText, SheetTitle, StepButton } from '@/ui/screen-kit'
import { LONG, nothing, Piece } from './frame'

const STATES = ['Waiting', 'Failed', 'Empty', 'Full', 'Failed again', 'Saved copy'] as const
type State = (typeof STATES)[number]

const WORDS = ['Walked to the harbour', 'Called Mum', LONG]
const wait = () => new Promise((done) => setTimeout(done, 1500))

/** Pages and sheets, each opened over this one. */
export function PageGallery() {
  const [state, setState] = useState<State | null>(null)
  const [form, setForm] = useState<'page' | 'sheet' | null>(null)
  return (
    <>
      <Piece name="A page of rows" row>
        {STATES.map((name) => (
          <QuietButton key={name} label={name} onPress={() => setState(name)} />
        ))}
      </Piece>
      <Piece name="A form" row>
        <QuietButton label="On a page" onPress={() => setForm('page')} />
        <QuietButton label="In a sheet" onPress={() => setForm('sheet')} />
      </Piece>
      <Sheet full visible={state !== null} onClose={() => setState(null)}>
        <Rows state={state ?? 'Full'} onClose={() => setState(null)} />
      </Sheet>
      <Sheet full visible={form === 'page'} onClose={() => setForm(null)}>
        <Page header={<PageHeader title="New entry" onClose={() => setForm(null)} />} {...end}>
          <Fields />
          <Card>
            <Fields />
          </Card>
        </Page>
      </Sheet>
      <Sheet visible={form === 'sheet'} onClose={() => setForm(null)} {...end}>
        <SheetTitle text="New entry" />
        <Fields />
        <Fields />
      </Sheet>
    </>
  )
}

function Rows({ state, onClose }: { state: State; onClose: () => void }) {
  const look = useNotebook()
  const today = useToday()
  const [text, setText] = useState('')
  const known = state !== 'Waiting' && state !== 'Failed'
  const rows = state === 'Empty' ? [] : WORDS.map((words) => ({ id: words, words }))
  return (
    <ListPage
      header={<PageHeader title={state} eyebrow="A page of rows" onBack={onClose} />}
      composer={
        <Composer
          value={text}
          onChangeText={setText}
          placeholder="Write to the circle"
          error={state === 'Failed again' ? "That didn't send. Try again." : null}
          above={
            <ChipRow>
              <Chip small icon="return-up-back-outline" label="Replying to Amina" onPress={nothing} />
            </ChipRow>
          }
          start={<StepButton icon="add" label="Photo, file, poll and more" onPress={nothing} />}
          sending={text === 'sending'}
          onSend={() => setText('')}
        />
      }
      load={{
        data: known ? rows : null,
        failed: state.startsWith('Failed'),
        refreshing: false,
        reload: wait,
        refresh: nothing,
        savedAt: state === 'Saved copy' ? `${today}T06:30:00.000Z` : null,
      }}
      failed="Couldn't load your evenings"
      empty={{ icon: 'book-outline', title: 'No evenings yet', subtitle: 'The first takes a minute.' }}
      data={known ? rows : []}
      renderItem={({ item }) => (
        <Card>
          <Text style={face(look, 'regular', 15, { lineHeight: 21 })}>{item.words}</Text>
        </Card>
      )}
    />
  )
}

const Fields = () => (
  <View style={{ marginTop: 14 }}>
    <Field label="Title" placeholder="What is it called?" />
    <Field label="Notes" multiline placeholder="As much as you like" />
  </View>
)

const end = {
  error: 'Not saved. Try again.',
  foot: (
    <ButtonRow>
      <LinkText label="Not now" tone="quiet" onPress={nothing} />
      <PrintedButton label="Save" onPress={nothing} />
    </ButtonRow>
  ),
}
