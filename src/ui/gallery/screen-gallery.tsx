import { useState } from 'react'
import { View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import {
  DayChips,
  ErrorLine,
  Field,
  HeaderButton,
  LinkText,
  Note,
  ScreenHeader,
  SectionLabel,
  TextBox,
  type WeekMark,
  WeekMarks,
} from '@/ui/screen-kit'
import { LONG, nothing, Piece } from './frame'

const week = (marks: WeekMark['mark'][], today: number): WeekMark[] =>
  marks.map((mark, day) => ({ date: `2026-05-${10 + day}`, isToday: day === today, mark }))

export function ScreenGallery() {
  const look = useNotebook()
  const [days, setDays] = useState([1, 3, 5])
  const [open, setOpen] = useState(true)
  return (
    <>
      <Piece name="Screen header">
        <View style={{ marginHorizontal: -18 }}>
          <ScreenHeader
            title="Evening"
            over="Routine"
            right={<HeaderButton label="Edit" icon="create-outline" onPress={nothing} />}
            onBack={nothing}
          />
        </View>
      </Piece>
      <Piece name="Weekdays">
        <DayChips value={days} onChange={setDays} />
        <DayChips value={[]} onChange={setDays} everyLabel="Whenever the routine runs" />
      </Piece>
      <Piece name="Week marks" row>
        <WeekMarks labels marks={week(['done', 'some', 'off', 'none', 'none', 'future', 'future'], 4)} />
        <WeekMarks marks={week(['done', 'done', 'done', 'some', 'off', 'future', 'future'], 3)} />
      </Piece>
      <Piece name="Section label">
        <View>
          <SectionLabel text="Steps" right="4" />
          <SectionLabel text="History" right="Best 12" onPress={nothing} />
          <SectionLabel text={LONG} onPress={nothing} />
        </View>
      </Piece>
      <Piece name="Link text" row>
        <LinkText label="Add a step" icon="add" onPress={nothing} />
        <LinkText label="Not today" tone="quiet" onPress={nothing} />
        <LinkText label={LONG} icon="arrow-forward" onPress={nothing} />
      </Piece>
      <Piece name="Field">
        <View>
          <Field label="Title" placeholder="What is it called?" hint="You can change it later." />
          <Field label="Title" defaultValue="Morning pages" />
          <Field label="Notes" multiline defaultValue="Three pages by hand, before anything else." />
          <ErrorLine text="Give it a title first." />
          <TextBox on="page" placeholder="Find a name" />
        </View>
      </Piece>
      <Piece name="Note">
        <View>
          {open && (
            <Note title="Steps can wait" onDismiss={() => setOpen(false)}>
              <Text style={face(look, 'regular', 13.5, { color: look.inkSoft, lineHeight: 19 })}>
                Skip a step and it comes back tomorrow, without breaking your run.
              </Text>
            </Note>
          )}
          <Note title={LONG} />
        </View>
      </Piece>
    </>
  )
}
