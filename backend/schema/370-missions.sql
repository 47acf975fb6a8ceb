-- A theme for each month, with a few missions that anybody may try. Themes and missions are written by whoever runs the app.

create table if not exists monthly_themes (
  id uuid primary key default gen_random_uuid(),
  -- Its first day.
  month day not null check (extract(day from month) = 1),
  region text not null default 'all' check (region in ('all', 'pk', 'uk')),
  slug text not null,
  -- Texts by language: {"en": "Fresh start"}.
  title jsonb not null check (jsonb_typeof(title) = 'object'),
  accent_light text not null check (accent_light ~ '^#[0-9A-Fa-f]{6}$'),
  accent_dark text not null check (accent_dark ~ '^#[0-9A-Fa-f]{6}$'),
  -- One of the app's drawings; else the slug tells it.
  art_key text,
  prompts jsonb not null default '[]' check (jsonb_typeof(prompts) = 'array'),
  -- Asks nothing of the body.
  gentle boolean not null default false,
  -- From then on everybody sees it.
  published_at timestamptz,
  created_at timestamptz not null default now(),
  unique (month, region)
);
select shared_rows('monthly_themes');
create policy "published themes" on monthly_themes for select to authenticated using (published_at <= now());

create table if not exists mission_defs (
  id uuid primary key default gen_random_uuid(),
  theme_id uuid not null references monthly_themes on delete cascade,
  slug text not null,
  sort int not null default 0,
  title jsonb not null check (jsonb_typeof(title) = 'object'),
  body jsonb not null default '{}' check (jsonb_typeof(body) = 'object'),
  kind text not null check (kind in ('once', 'days', 'amount')),
  target numeric check (target > 0 and target <= 10000000),
  unit text check (char_length(unit) between 1 and 20),
  -- How long its challenge lasts; 30 when nothing is said.
  days int check (days between 1 and 366),
  tag text not null default 'neutral',
  created_at timestamptz not null default now(),
  unique (theme_id, slug),
  constraint counted_ones_have_a_target check (kind = 'once' or target is not null),
  constraint amounts_have_a_unit check (kind <> 'amount' or unit is not null)
);
select shared_rows('mission_defs');
create policy "missions of published themes" on mission_defs for select to authenticated
  using (theme_id in (select id from monthly_themes));

create table if not exists mission_progress (
  user_id uuid not null default auth.uid() references accounts on delete cascade,
  mission_id uuid not null references mission_defs on delete cascade,
  state text not null default 'active' check (state in ('active', 'done', 'let_go')),
  -- Where its days or amounts are counted.
  challenge_id uuid references challenges on delete set null,
  done_on day,
  joined_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  primary key (user_id, mission_id),
  constraint done_has_a_day check ((state = 'done') = (done_on is not null))
);
create index if not exists mission_progress_mission on mission_progress (mission_id);
create index if not exists mission_progress_challenge on mission_progress (challenge_id);
select own_rows('mission_progress', '{joined_at, updated_at}');
select keep_updated_at('mission_progress');

/* Whether days or amounts are still counted in a challenge: it runs, and the person hasn't reached its target. */
create or replace function private.still_counts(_challenge uuid, _user uuid) returns boolean language sql stable as $$
  select exists (
    select from challenges c
    where c.id = _challenge and c.archived_at is null
      and c.ends_on >= (now() at time zone zone_of(_user))::date and c.target > (
      select case c.kind when 'days' then count(*) else coalesce(sum(amount), 0) end
      from challenge_logs l where l.challenge_id = c.id and l.user_id = _user
    )
  )
$$;

/* Three at once, of one month's theme: what an earlier month left open, or was counted to its end, takes no place. */
create or replace function check_mission() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _theme uuid;
begin
  -- This answers before the access rule does, and would tell a stranger which missions somebody tries.
  if new.user_id <> auth.uid() then raise exception 'not yours' using errcode = '42501'; end if;
  if auth.uid() is not null and new.challenge_id is not null
    and not exists (select from private.my_challenges() id where id = new.challenge_id)
  then
    raise exception 'not one of yours' using errcode = '42501';
  end if;
  if new.state <> 'active' or tg_op = 'UPDATE' and old.state = 'active' and old.mission_id = new.mission_id then return new; end if;
  select theme_id into _theme from mission_defs d join monthly_themes t on t.id = theme_id
  where d.id = new.mission_id and published_at <= now();
  if _theme is null then raise exception 'mission:unknown' using errcode = '42501'; end if;
  perform private.take_turns('missions', new.user_id);
  if 3 <= (
    select count(*) from mission_progress p join mission_defs d on d.id = p.mission_id
    where p.user_id = new.user_id and p.mission_id <> new.mission_id and p.state = 'active' and d.theme_id = _theme
      and (p.challenge_id is null or private.still_counts(p.challenge_id, p.user_id))
  ) then
    raise exception 'mission:limit' using errcode = '23514';
  end if;
  return new;
end $$;
create or replace trigger check_mission before insert or update on mission_progress
  for each row execute function check_mission();

/*
 * Whoever leaves a mission's challenge, on its own page, has let the mission go: nothing could be counted there any more.
 * One that was counted to its end, or is over, stays as it is.
 */
create or replace function let_mission_go() returns trigger language plpgsql security definer set search_path = public as $$
begin
  update mission_progress set state = 'let_go'
  where challenge_id = new.challenge_id and user_id = new.user_id and state = 'active'
    and private.still_counts(challenge_id, user_id);
  return null;
end $$;
create or replace trigger let_mission_go after update of left_at on challenge_members
  for each row when (new.left_at is not null) execute function let_mission_go();
