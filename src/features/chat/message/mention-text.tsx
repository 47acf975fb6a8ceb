import type { TextStyle } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { splitMentions } from '@/features/circles/chat/mentions'

type Props = {
  content: string
  /** The usernames that count, in lower case. */
  known: ReadonlySet<string>
  /** The reader's own. */
  me?: string
  /** The reader has written it. */
  own: boolean
  style: TextStyle
}

/** A message's words, with the members that they name set off. */
export function MentionText({ content, known, me, own, style }: Props) {
  const look = useNotebook()
  let at = 0
  return (
    <Text style={style}>
      {splitMentions(content, known).map(({ text, mention }) => {
        const key = at
        at += text.length
        if (!mention) return text
        const mark = look.isNight ? look.raised : look.amberTint
        const colours = { color: own ? look.ink : look.amberText, ...(mention === me && { backgroundColor: mark }) }
        return (
          <Text key={key} style={face(look, 'bold', 15, { lineHeight: 21, ...colours })}>
            {text}
          </Text>
        )
      })}
    </Text>
  )
}
