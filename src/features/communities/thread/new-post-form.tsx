import { type Href, router } from 'expo-router'
import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { type Restriction, restrictionSentence } from '@/core/data/pause-words'
import { MOOD_EMOJI, MOOD_LABEL, MOODS } from '@/features/moods/mood-rules'
import { Chip, PageHeader, PrintedButton } from '@/ui/notebook-kit'
import { Page } from '@/ui/page'
import { ChipRow, Field, goBack, Note, SectionLabel, Soft, TextBox } from '@/ui/screen-kit'
import { MemberToggle, Notice } from '@/ui/theme-kit'
import type { CommunityPage } from '../community-store'
import { MEMBER_HINT_COMMUNITY } from '../names'
import { addPost } from '../posts-store'
import { OwnHelp, offerHelp, orLook } from '../shared/own-help'
import { useComposer } from '../shared/use-composer'

const EMPTY = {
  title: '',
  body: '',
  tag: null as string | null,
  feeling: null as string | null,
  note: '',
  anon: false,
}

type Made = { id: string; status: string; crisis_signal: boolean }

type Props = {
  uid: string
  page: CommunityPage
  /** The person may not write to others for now. */
  pause: (Restriction & { reason: string | null }) | null
}

export function NewPostForm({ uid, page: { community, membership, tags }, pause }: Props) {
  /** A tag may have been removed since the draft was written. */
  const standing = (tag: string | null) => (tags.some(({ id }) => id === tag) ? tag : null)
  const composer = useComposer({
    uid,
    table: 'community_posts',
    key: `wendlow:community:draft:${uid}:${community.id}`,
    initial: EMPTY,
    failed: 'Not posted. Your words are safe here. Try again.',
    send: (id, words) => orLook(addPost(id, { uid, community: community.id, ...words, tag: standing(words.tag) })),
  })
  const { words, change } = composer
  const made = useRef<Made | null>(null)

  const isSupport = community.kind === 'support'
  const hasTitle = words.title.trim().length >= 3
  const needsFeeling = isSupport && !words.feeling
  const tag = standing(words.tag)
  const needsTag = community.require_flair && tags.length > 0 && !tag
  const home = `/community/${community.slug}`

  const openPost = (id: string) => router.replace(`/community/post/${id}` as Href)
  const post = () =>
    void composer.send({
      after: (row) => {
        const stored = row as Made
        made.current = stored
        if (stored.crisis_signal) offerHelp({ ...stored, uid, isPost: true })
      },
      leave: () => {
        const row = made.current
        if (row && !row.crisis_signal) openPost(row.id)
      },
    })

  return (
    <>
      <Page
        header={<PageHeader title="New post" eyebrow={community.name} onBack={() => goBack(home)} />}
        error={composer.error}
        foot={
          <View style={styles.foot}>
            <Soft size={13} text="Saved on this phone as you write" style={styles.fill} />
            <PrintedButton
              icon="arrow-up-circle"
              label="Post"
              loading={composer.sending}
              disabled={!composer.ready || !hasTitle || needsFeeling || needsTag || pause !== null}
              onPress={post}
            />
          </View>
        }
      >
        {pause && <Notice icon="pause-circle-outline" text={restrictionSentence(pause, pause.reason)} />}
        {(!membership || membership.banned_at) && (
          <Notice text="Join the community first. It takes one tap after reading the rules." />
        )}
        {community.guidelines.trim() !== '' && (
          <Note title="Before you post">
            <Soft text={community.guidelines.trim()} />
          </Note>
        )}
        <View style={styles.words}>
          <TextBox
            editable={!composer.sending}
            value={words.title}
            onChangeText={(title) => change({ title })}
            placeholder="A title that says what it is about"
            maxLength={140}
          />
          <TextBox
            multiline
            editable={!composer.sending}
            value={words.body}
            onChangeText={(body) => change({ body })}
            placeholder={isSupport ? 'Say as much or as little as you like' : 'Add more if you like'}
            maxLength={10000}
            style={styles.body}
          />
        </View>
        {tags.length > 0 && (
          <>
            <SectionLabel text={community.require_flair ? 'Tag (needed)' : 'Tag'} />
            <ChipRow style={styles.chips}>
              {tags.map(({ id, name }) => (
                <Chip
                  key={id}
                  label={name}
                  selected={tag === id}
                  onPress={() => change({ tag: tag === id ? null : id })}
                />
              ))}
            </ChipRow>
          </>
        )}
        <SectionLabel text={isSupport ? 'How you feel (needed)' : 'How you feel (optional)'} />
        {needsFeeling && hasTitle && (
          <Soft text="Pick how you feel. It helps people know how to answer." style={styles.hint} />
        )}
        <ChipRow style={styles.chips}>
          {MOODS.map((mood) => (
            <Chip
              key={mood}
              label={`${MOOD_EMOJI[mood]} ${MOOD_LABEL[mood]}`}
              selected={words.feeling === mood}
              onPress={() => change({ feeling: words.feeling === mood ? null : mood })}
            />
          ))}
        </ChipRow>
        <Field
          label="Content note (optional)"
          editable={!composer.sending}
          value={words.note}
          onChangeText={(note) => change({ note })}
          placeholder="e.g. loss, a hard memory"
          maxLength={60}
          hint="With a note, your post is covered for readers until they choose to read it."
        />
        <MemberToggle
          on={words.anon}
          onChange={(anon) => change({ anon })}
          note={words.anon ? MEMBER_HINT_COMMUNITY : undefined}
        />
      </Page>
      {composer.termsSheet}
      <OwnHelp uid={uid} onPost={openPost} />
    </>
  )
}

const styles = StyleSheet.create({
  foot: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  fill: { flex: 1 },
  words: { gap: 10, marginTop: 4, marginBottom: 6 },
  body: { minHeight: 130 },
  hint: { marginBottom: 10 },
  chips: { marginBottom: 16 },
})
