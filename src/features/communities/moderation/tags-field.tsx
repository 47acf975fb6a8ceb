import { StyleSheet, View } from 'react-native'
import { useDraft } from '@/core/data/use-draft'
import { Chip, QuietButton } from '@/ui/notebook-kit'
import { ChipRow, ErrorLine, SectionLabel, TextBox, useAction } from '@/ui/screen-kit'
import { StillRows } from '@/ui/still-rows'
import type { Tag } from '../types'
import { addTag, removeTag } from './moderation-store'

const MOST_TAGS = 12

/** The tags of a community's posts: each is added or removed at once. */
export function TagsField({ uid, community, tags }: { uid: string; community: string; tags: Tag[] }) {
  const key = `wendlow:community:draft:tag:${uid}:${community}`
  const adding = useAction({ form: key })
  const removing = useAction({ perKey: true })
  const draft = useDraft(key, { name: '' }, 'community_flairs', () => adding.say(null))
  const name = draft.value.name.trim()
  const isThere = tags.some((tag) => tag.name.toLowerCase() === name.toLowerCase())

  const add = () => {
    const last = Math.max(-1, ...tags.map(({ position }) => position))
    void adding.run('add', () => draft.save(({ name }, id) => addTag(community, id, name, last + 1)), {
      failed: 'Could not add that tag. Try again.',
      feel: 'tap',
      // Its words stay until the tag stands above them.
      close: () => {},
    })
  }
  const remove = (tag: Tag) =>
    void removing.run(tag.id, () => removeTag(tag), { failed: 'Could not remove that tag. Try again.', feel: 'tap' })

  return (
    <View style={styles.field}>
      <SectionLabel text="Tags (up to 12)" />
      <ChipRow>
        <StillRows>
          {tags.map((tag) => (
            <Chip
              key={tag.id}
              removes
              spoken={`Remove the tag ${tag.name}`}
              label={tag.name}
              saving={removing.isBusy(tag.id)}
              onPress={() => remove(tag)}
            />
          ))}
        </StillRows>
      </ChipRow>
      {tags.length < MOST_TAGS && (
        <View style={styles.line}>
          <TextBox
            style={styles.name}
            placeholder="New tag"
            maxLength={24}
            editable={!draft.saving}
            value={draft.value.name}
            onChangeText={(text) => draft.change({ name: text })}
            onSubmitEditing={() => name && !isThere && add()}
          />
          <QuietButton label="Add" disabled={name === '' || isThere} loading={adding.busy !== null} onPress={add} />
        </View>
      )}
      <ErrorLine text={adding.error ?? removing.error} />
    </View>
  )
}

const styles = StyleSheet.create({
  field: { gap: 10, marginBottom: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  name: { flex: 1 },
})
