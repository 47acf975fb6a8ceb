-- Pauses in reaching others. What a person keeps for themselves is never touched by them.

select amend('user_restrictions', 'when it was decided',
  'alter table user_restrictions add created_at timestamptz not null default now()');
select amend('user_restrictions', 'laid without a word', 'alter table user_restrictions add is_silent boolean not null default false');
-- Written by staff procedures alone. A "warn" restricts nothing.
create table if not exists user_restrictions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references accounts on delete cascade,
  kind text not null check (kind in ('warn', 'timeout', 'suspend', 'ban')),
  reason text check (char_length(reason) <= 2000),
  rule text check (char_length(rule) <= 200),
  starts_at timestamptz not null default now(),
  -- Empty: until it is lifted.
  ends_at timestamptz,
  lifted_at timestamptz,
  created_at timestamptz not null default now(),
  -- For a child's sake its person isn't told.
  is_silent boolean not null default false
);
create index if not exists user_restrictions_user on user_restrictions (user_id);
alter table user_restrictions enable row level security;

/* Whether it keeps somebody from others just now. By the clock: it may have been laid after this transaction had begun. */
create or replace function private.is_in_force(_pause user_restrictions) returns boolean language sql stable as $$
  select _pause.kind <> 'warn' and _pause.lifted_at is null and _pause.starts_at <= clock_timestamp()
    and (_pause.ends_at is null or _pause.ends_at > now())
$$;

/* The pause that somebody is in just now, if any: the one that lasts longest. */
create or replace function private.restriction_of(_user uuid) returns setof user_restrictions
language sql stable security definer set search_path = public as $$
  select * from user_restrictions r where user_id = _user and private.is_in_force(r) order by ends_at desc nulls first limit 1
$$;

/* Whether somebody may not reach others just now. For procedures and triggers. */
create or replace function is_restricted(_user uuid) returns boolean language sql stable as $$
  select exists (select from private.restriction_of(_user))
$$;

/*
 * Refuses what would reach others while its writer is in a pause, in the words that the app reads. Procedures call it
 * first: `perform refuse_restricted()`.
 */
create or replace function refuse_restricted(_user uuid default auth.uid()) returns void language plpgsql stable as $$
declare
  _pause user_restrictions;
begin
  select * into _pause from private.restriction_of(_user);
  if found then
    raise exception 'restricted:%:%', _pause.kind,
      coalesce(to_char(_pause.ends_at at time zone 'UTC', 'YYYY-MM-DD"T"HH24:MI:SS"Z"'), 'forever');
  end if;
end $$;

/*
 * Lets a table refuse what reaches others, by the trigger function `<refusal>_writer`: new rows, and new or changed words.
 * Words that are emptied and all other columns pass, so that people take back what they said also while they may not write.
 * Without words, every change is refused.
 *
 * `_writer` names the column that holds who wrote a row. Then they are asked about, and not the caller: due work has none,
 * and what the app itself says, with that column empty, is nobody's.
 */
create or replace function private.refuse_in(
  _table regclass, _refusal text, _words text[], _writer text, _more text default ''
) returns void language plpgsql as $$
declare
  _is_said text;
begin
  select coalesce(string_agg(format(
    '(new.%1$I is distinct from old.%1$I and coalesce(new.%1$I::text, %2$L) not in (%2$L, %3$L, %4$L))', word, '', '{}', '[]'
  ), ' or '), 'true') into _is_said from unnest(_words) word;
  if _writer <> '' then
    perform in_own_name(_table, _writer);
    _is_said := format('new.%I is not null and (%s)', _writer, _is_said);
  end if;
  execute format(
    'create or replace trigger %1$s before insert on %2$s for each row execute function %1$s_writer(%3$L, %4$L);
     create or replace trigger %1$s_words before update on %2$s for each row when (%5$s)
     execute function %1$s_writer(%3$L, %4$L)',
    _refusal, _table, coalesce(_writer, ''), _more, _is_said);
end $$;

/* For those trigger functions: whom to ask about. */
create or replace function private.writer_of(_row jsonb, _column text) returns uuid language sql stable as $$
  select case when coalesce(_column, '') = '' then auth.uid() else (_row ->> _column)::uuid end
$$;

/* The refusal of pauses for a table that the app writes into directly: `refuse_restricted_in('messages', '{content}')`. */
create or replace function refuse_restricted_in(
  _table regclass, _words text[] default null, _writer text default null
) returns void language sql as $$
  select private.refuse_in(_table, 'refuse_restricted', _words, _writer)
$$;

create or replace function refuse_restricted_writer() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  perform refuse_restricted(private.writer_of(to_jsonb(new), tg_argv[0]));
  return new;
end $$;

-- A new picture under the name of the old one would be seen as well.
create or replace function private.in_pause() returns boolean
language sql stable security definer set search_path = public as $$ select is_restricted(auth.uid()) $$;
grant execute on function private.in_pause to authenticated;
create policy "no new profile pictures in a pause" on storage.objects as restrictive to authenticated
  using (true) with check (bucket_id <> 'avatars' or not (select private.in_pause()));
