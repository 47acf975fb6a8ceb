-- What the programs of bots may call. `backend/functions/bot-api.ts` hands it over: it adds only HTTP, files and waiting.

/* Ends a method with what its program reads. */
create or replace function private.refuse_program(_code int, _why text, _seconds int default null) returns void
language plpgsql as $$
begin
  raise exception using errcode = 'BA' || _code, message = _why, detail = coalesce(_seconds::text, '');
end $$;

create or replace function private.program_error(_code int, _why text, _seconds int default null) returns jsonb
language sql immutable as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'ok', false, 'error_code', _code, 'description',
    case _code when 400 then 'Bad Request: ' when 403 then 'Forbidden: ' when 429 then 'Too Many Requests: ' else '' end || _why,
    'parameters', case when _seconds is not null then jsonb_build_object('retry_after', _seconds) end
  ))
$$;

/* A list or object among the arguments, which a form holds as text. */
create or replace function private.given(_args jsonb, _name text) returns jsonb language sql immutable as $$
  select nullif(case jsonb_typeof(_args -> _name) when 'string' then (_args ->> _name)::jsonb else _args -> _name end, 'null')
$$;

-- What a program reads ----------------------------------------------------------------------------------------------

create or replace function private.person_for_program(_chat uuid) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_build_object('id', chat_id, 'first_name', coalesce(nullif(display_name, ''), 'Somebody'))
  from bot_chats join accounts on id = user_id where chat_id = _chat
$$;

create or replace function private.bot_for_program(_bot bots) returns jsonb language sql immutable as $$
  select jsonb_build_object('id', _bot.id, 'is_bot', true, 'first_name', _bot.name, 'username', _bot.username)
$$;

/* A message without its file's path: that begins with the id of an account. */
create or replace function private.message_for_program(_said bot_messages, _with_reply boolean default true) returns jsonb
language sql stable security definer set search_path = public as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'message_id', _said.id,
    'date', floor(extract(epoch from _said.created_at)),
    'edit_date', floor(extract(epoch from _said.edited_at)),
    'chat', person || '{"type": "private"}',
    'from', case when _said.from_bot
      then (select private.bot_for_program(b) from bots b join bot_chats c on c.bot_id = b.id where c.chat_id = _said.chat_id)
      else person || '{"is_bot": false}' end,
    case when _said.media is null then 'text' else 'caption' end, nullif(_said.body, ''),
    'photo', case when _said.media ->> 'kind' = 'photo' then jsonb_build_array(file) end,
    'document', case when _said.media ->> 'kind' = 'document' then file end,
    'reply_markup', case when _said.buttons is not null then jsonb_build_object('inline_keyboard', (
      select jsonb_agg((
        select jsonb_agg(jsonb_build_object('text', button ->> 'text', 'callback_data', button ->> 'data') order by place)
        from jsonb_array_elements(line) with ordinality b (button, place)
      ) order by row) from jsonb_array_elements(_said.buttons) with ordinality l (line, row)
    )) end,
    'reply_to_message', case when _with_reply then (
      select private.message_for_program(earlier, false) from bot_messages earlier where id = _said.reply_to
    ) end
  ))
  from private.person_for_program(_said.chat_id) person, jsonb_build_object(
    'file_id', _said.id, 'file_unique_id', _said.id, 'file_size', _said.media -> 'size', 'file_name', _said.media -> 'name',
    'mime_type', _said.media -> 'mime', 'width', _said.media -> 'width', 'height', _said.media -> 'height'
  ) file
$$;

/*
 * What the program hasn't read yet. With an offset it has read everything before that; a negative one leaves so many of the
 * newest.
 */
create or replace function private.updates_for_program(_bot uuid, _args jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _offset constant numeric := coalesce((_args ->> 'offset')::numeric, 0);
begin
  -- "NaN" is greater than any number, and every update would count as read.
  if abs(_offset) > 1e15 then raise numeric_value_out_of_range; end if;
  delete from bot_updates where bot_id = _bot and update_id < case
    when _offset < 0 then (select last_update + 1 + _offset from bot_keys where bot_id = _bot) else _offset end;
  return (
    select coalesce(jsonb_agg(jsonb_build_object('update_id', u.update_id, u.kind, case u.kind
      when 'callback_query' then jsonb_build_object(
        'id', p.id, 'data', p.data, 'chat_instance', m.chat_id, 'message', private.message_for_program(m),
        'from', private.person_for_program(m.chat_id) || '{"is_bot": false}')
      else private.message_for_program(m) end) order by u.update_id), '[]')
    from (
      select * from bot_updates where bot_id = _bot order by update_id
      limit least(greatest(coalesce((_args ->> 'limit')::numeric, 100), 1), 100)
    ) u
    join bot_messages m on m.id = u.message_id left join bot_presses p on p.id = u.press_id
  );
end $$;

-- What a program sends ----------------------------------------------------------------------------------------------

create or replace function private.given_words(_args jsonb, _name text, _least int default 1) returns text
language plpgsql as $$
declare
  _words constant text := coalesce(trim(_args ->> _name, E' \t\r\n'), '');
begin
  if char_length(_words) < _least then perform private.refuse_program(400, _name || ' is empty'); end if;
  if char_length(_words) > 4096 then perform private.refuse_program(400, _name || ' is longer than 4096 characters'); end if;
  return _words;
end $$;

/*
 * The buttons or quick replies of a `reply_markup`, as the app keeps them. The phone draws what is stored, so a list of another
 * form is refused here.
 */
create or replace function private.given_markup(_args jsonb, out buttons jsonb, out keyboard jsonb) language plpgsql as $$
declare
  _markup constant jsonb := jsonb_strip_nulls(private.given(_args, 'reply_markup'));
  _is_inline constant boolean := coalesce(_markup ? 'inline_keyboard', false);
  _lines constant jsonb := _markup -> case when _is_inline then 'inline_keyboard' else 'keyboard' end;
  _left int := 100;
  _line jsonb;
  _button jsonb;
  _made jsonb := '[]';
  _row jsonb;
begin
  if _markup is null then return; end if;
  if _markup -> 'remove_keyboard' = 'true' then
    keyboard := '{"remove": true}';
    return;
  end if;
  if jsonb_typeof(_lines) is distinct from 'array' then
    perform private.refuse_program(400, 'reply_markup has neither inline_keyboard, keyboard nor remove_keyboard');
  end if;
  for _line in select jsonb_array_elements(_lines) loop
    if jsonb_typeof(_line) <> 'array' then perform private.refuse_program(400, 'reply_markup takes a list of rows'); end if;
    -- Counted before they are looked at: a hundred thousand would keep the database busy.
    _left := _left - greatest(jsonb_array_length(_line), 1);
    if _left < 0 then perform private.refuse_program(400, 'reply_markup has more than 100 buttons'); end if;
    _row := '[]';
    for _button in select jsonb_array_elements(_line) loop
      if jsonb_typeof(_button) = 'string' and not _is_inline then _button := jsonb_build_object('text', _button); end if;
      if jsonb_typeof(_button -> 'text') is distinct from 'string' or _button ->> 'text' !~ '\S'
        or char_length(_button ->> 'text') > 100
      then
        perform private.refuse_program(400, 'a button needs a text of up to 100 characters');
      end if;
      if not _is_inline then
        _row := _row || jsonb_build_array(trim(_button ->> 'text'));
      elsif jsonb_typeof(_button -> 'callback_data') = 'string' and octet_length(_button ->> 'callback_data') between 1 and 64
      then
        _row := _row || jsonb_build_object('text', _button ->> 'text', 'data', _button ->> 'callback_data');
      else
        perform private.refuse_program(400, 'an inline button needs callback_data of 1 to 64 bytes');
      end if;
    end loop;
    if _row <> '[]' then _made := _made || jsonb_build_array(_row); end if;
  end loop;
  if _is_inline then
    buttons := _made;
  elsif _made = '[]' then
    perform private.refuse_program(400, 'keyboard has no button');
  else
    keyboard := jsonb_build_object(
      'rows', _made, 'one_time', coalesce(_markup -> 'one_time_keyboard' = 'true', false),
      'placeholder', left(_markup ->> 'input_field_placeholder', 64));
  end if;
end $$;

/* The chat that a program names, held. It exists for the bot once somebody has opened it. */
create or replace function private.given_chat(_bot bots, _args jsonb) returns bot_chats
language plpgsql security definer set search_path = public as $$
declare
  _chat bot_chats;
begin
  select * into _chat from bot_chats where (chat_id, bot_id) = (private.id_in(_args ->> 'chat_id'), _bot.id) for update;
  if not found then perform private.refuse_program(400, 'chat not found'); end if;
  return _chat;
end $$;

create or replace function private.refuse_blocked_bot(_chat bot_chats) returns void language plpgsql as $$
begin
  if _chat.blocked_at is not null then perform private.refuse_program(403, 'bot was blocked by the user'); end if;
end $$;

/* A message of the bot's own, which it changes or deletes. */
create or replace function private.given_message(_chat bot_chats, _args jsonb) returns bot_messages
language plpgsql security definer set search_path = public as $$
declare
  _said bot_messages;
begin
  select * into _said from bot_messages where (id, chat_id) = (private.id_in(_args ->> 'message_id'), _chat.chat_id);
  if not found then perform private.refuse_program(400, 'message not found'); end if;
  if not _said.from_bot then perform private.refuse_program(400, 'the message is not the bot''s own'); end if;
  return _said;
end $$;

/*
 * Counts what a bot sends in a day. New ones begin slowly, as nobody knows them yet. Words take up room as well: no bot that
 * means well ever writes as much of them, but 30 calls a second would fill the disk.
 */
create or replace function private.count_sent(_bot bots, _messages int, _words int, _file_bytes bigint default 0) returns void
language plpgsql security definer set search_path = public as $$
declare
  _most constant bigint := 200 * 1024 * 1024;
  _key bot_keys;
  _wait int;
begin
  update bot_keys set
    day_messages = case when day_at > now() - interval '1 day' then day_messages else 0 end + _messages,
    day_bytes = case when day_at > now() - interval '1 day' then day_bytes else 0 end + _words + _file_bytes,
    day_at = case when day_at > now() - interval '1 day' then day_at else now() end
  where bot_id = _bot.id returning * into _key;
  _wait := ceil(extract(epoch from _key.day_at + interval '1 day' - now()));
  if _messages > 0 and _key.day_messages > 200 and _bot.created_at > now() - interval '7 days' then
    perform private.refuse_program(429, 'a bot sends up to 200 messages a day in its first week', _wait);
  end if;
  if _key.day_bytes > (case when _file_bytes > 0 then _most else 2 * _most end) then
    perform private.refuse_program(429, 'a bot sends up to 200 MB of files a day', _wait);
  end if;
end $$;

/* A new message, with the file that the server has looked at: {kind, ending, mime, size, name, width, height}. */
create or replace function private.say_as_bot(_bot bots, _args jsonb, _kind text, _file jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _chat constant bot_chats := private.given_chat(_bot, _args);
  _words text;
  _markup record;
  _reply uuid;
  _said bot_messages;
begin
  perform private.refuse_blocked_bot(_chat);
  if _kind is distinct from _file ->> 'kind' then
    perform private.refuse_program(400, 'upload the file itself as ' || coalesce(_kind, 'a photo or document'));
  end if;
  _words := case when _file is null then private.given_words(_args, 'text') else private.given_words(_args, 'caption', 0) end;
  _markup := private.given_markup(_args);
  if nullif(_args ->> 'reply_to_message_id', '') is not null then
    select id into _reply from bot_messages
    where (id, chat_id) = (private.id_in(_args ->> 'reply_to_message_id'), _chat.chat_id);
    if not found then perform private.refuse_program(400, 'message to be replied not found'); end if;
  end if;
  perform private.count_sent(_bot, 1, pg_column_size(row(_words, _markup)), coalesce((_file ->> 'size')::bigint, 0));
  insert into bot_messages (chat_id, user_id, from_bot, body, buttons, reply_keyboard, reply_to, media)
  values (_chat.chat_id, _chat.user_id, true, _words, nullif(_markup.buttons, '[]'), _markup.keyboard, _reply,
    (_file - 'ending') || jsonb_build_object(
      'path', format('%s/%s/%s.%s', _chat.user_id, _chat.chat_id, gen_random_uuid(), _file ->> 'ending')))
  returning * into _said;
  update bot_chats set action = null where chat_id = _chat.chat_id and action is not null;
  return private.message_for_program(_said);
end $$;

/* New words, a new caption or other buttons under a message. What isn't given stays; `editMessageReplyMarkup` may take all. */
create or replace function private.edit_as_bot(_bot bots, _args jsonb, _what text) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _chat constant bot_chats := private.given_chat(_bot, _args);
  _said bot_messages := private.given_message(_chat, _args);
  _markup record;
  _words text := _said.body;
begin
  _markup := private.given_markup(_args);
  perform private.refuse_blocked_bot(_chat);
  if _said.deleted_at is not null then perform private.refuse_program(400, 'the message was deleted'); end if;
  if _what <> 'markup' then
    if (_what = 'caption') <> (_said.media is not null) then
      perform private.refuse_program(400, 'there is no ' || _what || ' in the message to edit');
    end if;
    _words := private.given_words(_args, _what, case _what when 'text' then 1 else 0 end);
  end if;
  perform private.count_sent(_bot, 0, pg_column_size(row(_words, _markup)));
  update bot_messages set
    body = _words,
    edited_at = case when body <> _words then now() else edited_at end,
    buttons = case
      when _markup.buttons is not null then nullif(_markup.buttons, '[]')
      when _what = 'markup' and _markup.keyboard is null then null
      else buttons end,
    reply_keyboard = coalesce(_markup.keyboard, reply_keyboard)
  where id = _said.id returning * into _said;
  return private.message_for_program(_said);
end $$;

/* What it said goes; its quick replies stay until others come. */
create or replace function private.delete_as_bot(_bot bots, _args jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _said constant bot_messages := private.given_message(private.given_chat(_bot, _args), _args);
begin
  update bot_messages set deleted_at = now(), body = '', buttons = null, media = null
  where id = _said.id and deleted_at is null;
  return 'true';
end $$;

create or replace function private.act_as_bot(_bot bots, _args jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _chat constant bot_chats := private.given_chat(_bot, _args);
  _action constant text := coalesce(_args ->> 'action', '');
begin
  perform private.refuse_blocked_bot(_chat);
  if _action !~ '^[a-z_]{1,40}$' then perform private.refuse_program(400, 'action is wrong'); end if;
  update bot_chats set action = _action, action_until = now() + interval '5 seconds' where chat_id = _chat.chat_id;
  return 'true';
end $$;

/* Whose chat it is, for as long as they let the bot write to them. */
create or replace function private.look_as_bot(_bot bots, _args jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _chat constant bot_chats := private.given_chat(_bot, _args);
begin
  perform private.refuse_blocked_bot(_chat);
  return private.person_for_program(_chat.chat_id) || '{"type": "private"}';
end $$;

/* Answers a tap. The phone has stopped waiting for it after some minutes. */
create or replace function private.answer_as_bot(_bot bots, _args jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
begin
  if char_length(_args ->> 'text') > 200 then perform private.refuse_program(400, 'text is longer than 200 characters'); end if;
  update bot_presses p set answered_at = coalesce(answered_at, now()), text = _args ->> 'text',
    show_alert = coalesce(_args ->> 'show_alert' = 'true', false)
  from bot_chats c
  where p.id = private.id_in(_args ->> 'callback_query_id') and c.chat_id = p.chat_id and c.bot_id = _bot.id
    and c.blocked_at is null and p.created_at > now() - interval '15 minutes';
  if not found then perform private.refuse_program(400, 'query is too old or its id is wrong'); end if;
  return 'true';
end $$;

create or replace function private.set_commands(_bot bots, _args jsonb) returns jsonb
language plpgsql security definer set search_path = public as $$
declare
  _commands constant jsonb := private.given(_args, 'commands');
begin
  if jsonb_typeof(_commands) is distinct from 'array' or jsonb_array_length(_commands) > 100 or exists (
    select from jsonb_array_elements(_commands) c
    where coalesce(c ->> 'command', '') !~ '^[a-z0-9_]{1,32}$' or coalesce(c ->> 'description', '') !~ '\S'
      or char_length(c ->> 'description') > 256
  ) then
    perform private.refuse_program(
      400, 'commands takes up to 100 of {command: a to z, 0 to 9 and _, description: up to 256 characters}');
  end if;
  update bots set commands = (
    select coalesce(jsonb_agg(jsonb_build_object('command', c ->> 'command', 'description', c ->> 'description')
      order by place), '[]')
    from jsonb_array_elements(_commands) with ordinality l (c, place)
  ) where id = _bot.id;
  return 'true';
end $$;

-- The door ----------------------------------------------------------------------------------------------------------

/* Whose token it is, for what the server has to know before it reads a file or waits. */
create or replace function bot_of_token(_token text) returns uuid
language sql stable security definer set search_path = public as $$
  select bot_id from bot_keys where token_hash = private.token_hash(_token)
$$;

/*
 * Calls a method as the bot of a token. `answer` is what its program gets, and where a file was sent, `file_path` and
 * `file_owner` say where it belongs. Only the server calls this: it has looked at `_file` itself.
 */
create or replace function bot_api(
  _token text, _method text, _args jsonb, _file jsonb default null, out answer jsonb, out file_path text, out file_owner uuid
) language plpgsql security definer set search_path = public as $$
declare
  _key bot_keys;
  _bot bots;
  _result jsonb;
  _state text;
  _why text;
  _seconds text;
begin
  -- A chat's reader may be leaving at this moment, and their rows after them.
  perform from accounts where id = (select user_id from bot_chats where chat_id = private.id_in(_args ->> 'chat_id')) for key share;
  perform private.hold_bot(bot_of_token(_token));
  select * into _key from bot_keys where token_hash = private.token_hash(_token);
  if not found then
    answer := private.program_error(401, 'Unauthorized');
    return;
  end if;
  update bot_keys set
    second_calls = case when second_at > clock_timestamp() - interval '1 second' then second_calls + 1 else 1 end,
    second_at = case when second_at > clock_timestamp() - interval '1 second' then second_at else clock_timestamp() end
  where bot_id = _key.bot_id returning * into _key;
  if _key.second_calls > 30 then
    answer := private.program_error(429, 'a bot calls up to 30 times a second', 1);
    return;
  end if;
  select * into _bot from bots where id = _key.bot_id;
  if not private.bot_works(_bot) then
    answer := private.program_error(403, case _bot.status
      when 'paused' then 'the bot is paused' when 'stopped' then 'the bot was stopped' else 'its maker is in a pause' end);
    return;
  end if;

  begin
    _result := case lower(_method)
      when 'getme' then private.bot_for_program(_bot)
      when 'getchat' then private.look_as_bot(_bot, _args)
      when 'getupdates' then private.updates_for_program(_bot.id, _args)
      when 'sendmessage' then private.say_as_bot(_bot, _args, null, null)
      when 'sendphoto' then private.say_as_bot(_bot, _args, 'photo', _file)
      when 'senddocument' then private.say_as_bot(_bot, _args, 'document', _file)
      when 'editmessagetext' then private.edit_as_bot(_bot, _args, 'text')
      when 'editmessagecaption' then private.edit_as_bot(_bot, _args, 'caption')
      when 'editmessagereplymarkup' then private.edit_as_bot(_bot, _args, 'markup')
      when 'deletemessage' then private.delete_as_bot(_bot, _args)
      when 'sendchataction' then private.act_as_bot(_bot, _args)
      when 'answercallbackquery' then private.answer_as_bot(_bot, _args)
      when 'setmycommands' then private.set_commands(_bot, _args)
      when 'getmycommands' then _bot.commands
    end;
    answer := case when _result is null then private.program_error(404, 'Not Found: there is no such method')
      else jsonb_build_object('ok', true, 'result', _result) end;
    if _file is not null and _result is not null then
      select media ->> 'path', user_id into file_path, file_owner from bot_messages
      where id = private.id_in(_result ->> 'message_id') and media is not null;
    end if;
  exception when others then
    get stacked diagnostics _state = returned_sqlstate, _why = message_text, _seconds = pg_exception_detail;
    if _state like 'BA%' then
      answer := private.program_error(right(_state, 3)::int, _why, nullif(_seconds, '')::int);
    elsif _state ~ '^(22|54)' then
      answer := private.program_error(400, 'something that was sent has the wrong form');
    else
      raise;
    end if;
  end;
end $$;
