-- Badges: what somebody earned by writing and by keeping promises. The server gives them, and nobody else.

create table if not exists badges (
  id text primary key,
  name text not null,
  description text not null,
  -- By the names that the app draws.
  icon text not null,
  color text not null,
  rarity text not null default 'common' check (rarity in ('common', 'rare', 'epic')),
  -- Kept by whoever has it, and no longer shown to others.
  retired boolean not null default false,
  created_at timestamptz not null default now()
);

insert into badges (id, name, description, icon, color, rarity) values
  ('first_page', 'First page', 'You wrote your first diary page.', 'BookOpen', '#B7791F', 'common'),
  ('week_of_pages', 'A week of pages', 'Seven days in a row with a page.', 'Flame', '#C05621', 'common'),
  ('month_of_pages', 'A month of pages', 'Thirty days in a row with a page.', 'Layers', '#2F855A', 'rare'),
  ('hundred_pages', 'A hundred days', 'A hundred days in a row with a page.', 'Trophy', '#6B46C1', 'epic'),
  ('pact_kept', 'A promise kept', 'The first day that you both kept your pact.', 'Heart', '#B83280', 'common'),
  ('pact_week', 'A week, together', 'Seven days of a pact in a row, both of you.', 'Users', '#2B6CB0', 'rare'),
  ('pact_month', 'A month, together', 'Thirty days of a pact in a row, both of you.', 'Flag', '#285E61', 'epic')
on conflict (id) do update set name = excluded.name, description = excluded.description, icon = excluded.icon,
  color = excluded.color, rarity = excluded.rarity;

create table if not exists user_badges (
  user_id uuid not null references accounts on delete cascade,
  badge_id text not null references badges on delete cascade,
  earned_at timestamptz not null default now(),
  -- On their profile.
  is_featured boolean not null default false,
  primary key (user_id, badge_id)
);
create index if not exists user_badges_badge on user_badges (badge_id);
select shared_rows('user_badges', _update => '{is_featured}');
create policy "own badges" on user_badges to authenticated using (user_id = (select auth.uid()));
-- What else there is to earn comes as a surprise.
select shared_rows('badges');
create policy "badges that one has" on badges for select to authenticated
  using (id in (select badge_id from user_badges));

/* Three are shown at most. */
create or replace function check_featured() returns trigger language plpgsql security definer set search_path = public as $$
begin
  if not new.is_featured or old.is_featured then return new; end if;
  if exists (select from badges where id = new.badge_id and retired) then
    raise exception 'badge:retired' using errcode = '22023';
  end if;
  perform private.take_turns('featured badges', new.user_id);
  if 3 <= (
    select count(*) from user_badges u join badges b on b.id = u.badge_id
    where u.user_id = new.user_id and u.badge_id <> new.badge_id and is_featured and not retired
  ) then
    raise exception 'badge:limit' using errcode = '23514';
  end if;
  return new;
end $$;
create or replace trigger check_featured before update on user_badges for each row execute function check_featured();

/* The badges on somebody's profile, for whoever may see it. */
create or replace function showcased_badges(_user_id uuid)
returns table (badge_id text, name text, description text, icon text, color text, earned_at timestamptz)
language sql stable security definer set search_path = public as $$
  select b.id, b.name, b.description, b.icon, b.color, u.earned_at
  from user_badges u join badges b on b.id = u.badge_id join accounts a on a.id = u.user_id
  where u.user_id = _user_id and is_featured and not retired and auth.uid() is not null
    and (a.id = auth.uid() or not a.is_private and not blocked_between(a.id, auth.uid()))
  order by u.earned_at, b.id
$$;
grant execute on function showcased_badges to authenticated;

/* Gives a badge once, and tells of it. */
create or replace function private.give_badge(_user uuid, _badge text) returns void
language plpgsql security definer set search_path = public as $$
begin
  insert into user_badges (user_id, badge_id) values (_user, _badge) on conflict do nothing;
  if found then
    perform notify(_user, null, 'badge_earned', 'badge', _badge, 'You earned a badge: ' || name, '{"url": "/streaks"}')
    from badges where id = _badge;
  end if;
end $$;

/* The longest run of days with a page has grown. Lengths without a badge have a word of their own. */
create or replace function reward_pages() returns trigger language plpgsql security definer set search_path = public as $$
declare
  _length int;
begin
  perform private.give_badge(new.id, badge)
  from (values (1, 'first_page'), (7, 'week_of_pages'), (30, 'month_of_pages'), (100, 'hundred_pages')) b (length, badge)
  where length > old.longest_streak and length <= new.longest_streak order by length;
  select max(length) into _length from unnest('{14, 60, 200, 365, 500, 1000}'::int[]) length
  where length > old.longest_streak and length <= new.longest_streak;
  if _length is not null then
    perform notify(new.id, null, 'streak_milestone', 'user', new.id::text, format('%s days in a row with a page.', _length));
  end if;
  return null;
end $$;
create or replace trigger reward_pages after update of longest_streak on accounts
  for each row when (new.longest_streak > old.longest_streak) execute function reward_pages();

create or replace function reward_pacts() returns trigger language plpgsql security definer set search_path = public as $$
begin
  perform private.give_badge(m.user_id, badge)
  from (values (1, 'pact_kept'), (7, 'pact_week'), (30, 'pact_month')) b (length, badge), mutual_streak_members m
  where length > old.best_count and length <= new.best_count and m.streak_id = new.id order by length;
  return null;
end $$;
create or replace trigger reward_pacts after update of best_count on mutual_streaks
  for each row when (new.best_count > old.best_count) execute function reward_pacts();

-- For whoever wrote and kept their pacts before there were badges.
insert into user_badges (user_id, badge_id)
select a.id, badge
from accounts a, (values (1, 'first_page'), (7, 'week_of_pages'), (30, 'month_of_pages'), (100, 'hundred_pages')) b (length, badge)
where length <= longest_streak
on conflict do nothing;
